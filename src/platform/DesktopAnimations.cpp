#include "platform/DesktopAnimations.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusVariant>

using namespace Qt::StringLiterals;

static const QString service = u"org.freedesktop.portal.Desktop"_s;
static const QString path = u"/org/freedesktop/portal/desktop"_s;
static const QString settings = u"org.freedesktop.portal.Settings"_s;
static const QString wantedGroup = u"org.gnome.desktop.interface"_s;
static const QString wantedKey = u"enable-animations"_s;

DesktopAnimations::DesktopAnimations()
{
    // Else Qt refuses the connection, because it doesn't know the type that the slot takes.
    qRegisterMetaType<QDBusVariant>();
    QDBusConnection bus = QDBusConnection::sessionBus();
    bus.connect(service, path, settings, u"SettingChanged"_s, this,
        SLOT(hear(const QString &, const QString &, const QDBusVariant &)));

    QDBusMessage question = QDBusMessage::createMethodCall(service, path, settings, u"Read"_s);
    question << wantedGroup << wantedKey;
    auto *answer = new QDBusPendingCallWatcher(bus.asyncCall(question), this);
    connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
        const QDBusPendingReply<QDBusVariant> reply = *answer;
        if (reply.isValid())
            hear(wantedGroup, wantedKey, reply.value());
        answer->deleteLater();
    });
}

void DesktopAnimations::hear(const QString &group, const QString &key, const QDBusVariant &value)
{
    if (group != wantedGroup || key != wantedKey)
        return;
    // An answer has one more wrapping than a change.
    QVariant inner = value.variant();
    if (inner.canConvert<QDBusVariant>())
        inner = inner.value<QDBusVariant>().variant();
    if (inner.toBool() == m_areOn)
        return;
    m_areOn = inner.toBool();
    emit changed();
}
