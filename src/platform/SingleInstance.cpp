#include "platform/SingleInstance.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QLocalSocket>
#include <QThread>

#include <sys/file.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// On Wayland a window may only come to the front with a token that the desktop gave for the user's click. The second
// program got it, so it hands it on.
static constexpr char activationToken[] = "XDG_ACTIVATION_TOKEN";

SingleInstance::SingleInstance(const QString &folder)
    : m_address(QDir(folder).filePath(u"raise"_s))
    , m_lock(QDir(folder).filePath(u"running"_s))
{
    connect(&m_server, &QLocalServer::newConnection, this, &SingleInstance::answer);
}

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
    // A program that was killed leaves its address behind.
    QLocalServer::removeServer(m_address);
    m_server.listen(m_address);
    return true;
}

bool SingleInstance::raiseFirst(int milliseconds) const
{
    QLocalSocket first;
    first.connectToServer(m_address);
    first.write(qgetenv(activationToken) + '\n');
    return first.waitForReadyRead(milliseconds);
}

void SingleInstance::answer()
{
    QLocalSocket *caller = m_server.nextPendingConnection();
    connect(caller, &QLocalSocket::disconnected, caller, &QObject::deleteLater);
    connect(caller, &QLocalSocket::readyRead, this, [this, caller] {
        if (!caller->canReadLine())
            return;
        if (const QByteArray token = caller->readLine().trimmed(); !token.isEmpty())
            qputenv(activationToken, token);
        emit raised();
        caller->write("shown\n");
    });
}
