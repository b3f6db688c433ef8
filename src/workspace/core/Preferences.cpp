#include "workspace/core/Preferences.h"

#include "platform/Settings.h"

using namespace Qt::StringLiterals;

static const QString sidebarWidthKey = u"sidebarWidth"_s;
static const QString currentProjectOnlyKey = u"currentProjectOnly"_s;
static const QString alphabeticalChatsKey = u"alphabeticalChats"_s;
static const QString confirmedAdultKey = u"morvik-uncensored-adult"_s;

Preferences::Preferences(Settings &settings) : m_settings(settings)
{
    connect(&settings, &Settings::changed, this, [this](const QString &key) {
        if (key == sidebarWidthKey)
            emit sidebarWidthChanged();
        else if (key == currentProjectOnlyKey || key == alphabeticalChatsKey)
            emit listOptionsChanged();
        else if (key == confirmedAdultKey)
            emit confirmedAdultChanged();
    });
}

double Preferences::sidebarWidth() const
{
    return m_settings.value(sidebarWidthKey, 240).toDouble();
}

void Preferences::setSidebarWidth(double width)
{
    m_settings.setValue(sidebarWidthKey, width);
}

bool Preferences::currentProjectOnly() const
{
    return m_settings.value(currentProjectOnlyKey).toBool();
}

void Preferences::setCurrentProjectOnly(bool isOn)
{
    m_settings.setValue(currentProjectOnlyKey, isOn);
}

bool Preferences::alphabeticalChats() const
{
    return m_settings.value(alphabeticalChatsKey).toBool();
}

void Preferences::setAlphabeticalChats(bool isOn)
{
    m_settings.setValue(alphabeticalChatsKey, isOn);
}

bool Preferences::confirmedAdult() const
{
    return m_settings.value(confirmedAdultKey).toBool();
}

void Preferences::setConfirmedAdult(bool isConfirmed)
{
    m_settings.setValue(confirmedAdultKey, isConfirmed);
}
