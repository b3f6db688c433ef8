#include "platform/Settings.h"

#include <QSettings>

Settings::Settings(const QString &file)
    : m_settings(file.isEmpty() ? std::make_unique<QSettings>(QStringLiteral("brindlark"), QStringLiteral("brindlark"))
                                : std::make_unique<QSettings>(file, QSettings::IniFormat))
{
}

Settings::~Settings() = default;

QVariant Settings::value(const QString &key, const QVariant &otherwise) const
{
    return m_settings->value(key, otherwise);
}

void Settings::setValue(const QString &key, const QVariant &value)
{
    if (m_settings->value(key) == value)
        return;
    m_settings->setValue(key, value);
    emit changed(key);
}
