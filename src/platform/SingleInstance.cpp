#include "platform/SingleInstance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDir>
#include <QThread>
#include <QVariantMap>

#include <sys/file.h>

using namespace Qt::StringLiterals;

static const QString objectPath = u"/co/morvikhub/Brindlark"_s;

// On Wayland a window may only come to the front with a token that the desktop gave for the user's click.
static constexpr char activationToken[] = "XDG_ACTIVATION_TOKEN";

SingleInstance::SingleInstance(const QString &folder) : m_lock(QDir(folder).filePath(u"running"_s))
{
    if (!m_lock.open(QFile::ReadWrite))
        return;
    m_isFirst = flock(m_lock.handle(), LOCK_EX | LOCK_NB) == 0;
    if (!m_isFirst)
        return;
    QDBusConnection bus = QDBusConnection::sessionBus();
    bus.registerObject(objectPath, this, QDBusConnection::ExportScriptableSlots);
    m_lock.resize(0);
    m_lock.write(bus.baseService().toUtf8());
    m_lock.flush();
}

bool SingleInstance::raiseFirst()
{
    QVariantMap platformData;
    if (qEnvironmentVariableIsSet(activationToken))
        platformData[u"activation-token"_s] = qEnvironmentVariable(activationToken);

    // The first may have begun only a moment ago.
    for (int attempt = 0; attempt < 20; ++attempt) {
        m_lock.seek(0);
        const QString first = QString::fromUtf8(m_lock.readAll());
        QDBusMessage call =
            QDBusMessage::createMethodCall(first, objectPath, u"org.freedesktop.Application"_s, u"Activate"_s);
        call << platformData;
        if (!first.isEmpty() && QDBusConnection::sessionBus().call(call).type() == QDBusMessage::ReplyMessage)
            return true;
        QThread::msleep(100);
    }
    return false;
}

void SingleInstance::Activate(const QVariantMap &platformData)
{
    if (const QString token = platformData.value(u"activation-token"_s).toString(); !token.isEmpty())
        qputenv(activationToken, token.toUtf8());
    emit raised();
}
