/*
 * Subscribes to logind's sleep signal on the system bus and emits woke() only when it reports the
 * end of a sleep.
 */
#include "platform/SleepWatch.h"

#include <QDBusConnection>

using namespace Qt::StringLiterals;

SleepWatch::SleepWatch()
{
    QDBusConnection::systemBus().connect(u"org.freedesktop.login1"_s, u"/org/freedesktop/login1"_s,
        u"org.freedesktop.login1.Manager"_s, u"PrepareForSleep"_s, this, SLOT(hear(bool)));
}

void SleepWatch::hear(bool isFallingAsleep)
{
    if (!isFallingAsleep)
        emit woke();
}
