#include "platform/SingleInstance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDeadlineTimer>
#include <QDir>
#include <QThread>
#include <QVariantMap>

#include <sys/file.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static const QString objectPath = u"/co/morvikhub/Brindlark"_s;

// On Wayland a window may only come to the front with a token that the desktop gave for the user's click.
static constexpr char activationToken[] = "XDG_ACTIVATION_TOKEN";

SingleInstance::SingleInstance(const QString &folder) : m_lock(QDir(folder).filePath(u"running"_s)) {}

SingleInstance::Start SingleInstance::start()
{
    // Where there can be no lock, the program can be used all the same.
    if (!m_lock.open(QFile::ReadWrite))
        return Start::first;
    for (const QDeadlineTimer limit(5s); !limit.hasExpired(); QThread::msleep(50)) {
        if (lock())
            return Start::first;
        if (raiseFirst(int(limit.remainingTime())))
            return Start::second;
    }
    return Start::unanswered;
}

bool SingleInstance::lock()
{
    if (flock(m_lock.handle(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        return false;
    QDBusConnection bus = QDBusConnection::sessionBus();
    bus.registerObject(objectPath, this, QDBusConnection::ExportScriptableSlots);
    m_lock.resize(0);
    m_lock.write(bus.baseService().toUtf8());
    m_lock.flush();
    return true;
}

bool SingleInstance::raiseFirst(int milliseconds)
{
    m_lock.seek(0);
    const QString first = QString::fromUtf8(m_lock.readAll());
    if (first.isEmpty())
        return false;
    QVariantMap platformData;
    if (qEnvironmentVariableIsSet(activationToken))
        platformData[u"activation-token"_s] = qEnvironmentVariable(activationToken);
    QDBusMessage call =
        QDBusMessage::createMethodCall(first, objectPath, u"org.freedesktop.Application"_s, u"Activate"_s);
    call << platformData;
    return QDBusConnection::sessionBus().call(call, QDBus::Block, milliseconds).type() == QDBusMessage::ReplyMessage;
}

void SingleInstance::Activate(const QVariantMap &platformData)
{
    if (const QString token = platformData.value(u"activation-token"_s).toString(); !token.isEmpty())
        qputenv(activationToken, token.toUtf8());
    emit raised();
}
