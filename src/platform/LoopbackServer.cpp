#include "platform/LoopbackServer.h"

#include "base/Problem.h"
#include "base/Timing.h"

#include <QSocketNotifier>

#include <sys/socket.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

quint16 LoopbackServer::start()
{
    if (!listen(QHostAddress::LocalHost))
        throw Problem(u"The system refused a local server: %1."_s.arg(errorString()));
    return serverPort();
}

static Task<> untilReady(int socket, QSocketNotifier::Type forWhat)
{
    Waiting ready;
    QSocketNotifier notifier(socket, forWhat);
    QObject::connect(&notifier, &QSocketNotifier::activated, &ready, [&] {
        notifier.setEnabled(false);
        ready.wake();
    });
    co_await ready;
}

static bool isOnlyEarly(ssize_t result)
{
    return result < 0 && (errno == EAGAIN || errno == EINTR);
}

LoopbackConnection::~LoopbackConnection()
{
    ::close(m_socket);
}

Task<QByteArray> LoopbackConnection::read()
{
    QByteArray bytes(64 * 1024, Qt::Uninitialized);
    ssize_t count = 0;
    do {
        // Also when bytes are there already: a long request must not hold up the window.
        co_await untilReady(m_socket, QSocketNotifier::Read);
        count = ::recv(m_socket, bytes.data(), bytes.size(), MSG_DONTWAIT);
    } while (isOnlyEarly(count));
    bytes.truncate(std::max<ssize_t>(count, 0));
    co_return bytes;
}

Task<> LoopbackConnection::write(QByteArray bytes)
{
    for (qsizetype written = 0; written < bytes.size();) {
        const ssize_t count =
            ::send(m_socket, bytes.constData() + written, bytes.size() - written, MSG_DONTWAIT | MSG_NOSIGNAL);
        if (isOnlyEarly(count))
            co_await untilReady(m_socket, QSocketNotifier::Write);
        else if (count < 0)
            co_return;
        else
            written += count;
    }
}

static Task<> readToEnd(LoopbackConnection *connection)
{
    // g++ 12 breaks a coroutine that awaits inside a condition and has no variable of its own.
    QByteArray ignored = co_await connection->read();
    while (!ignored.isEmpty())
        ignored = co_await connection->read();
}

Task<> LoopbackConnection::finish()
{
    ::shutdown(m_socket, SHUT_WR);
    co_await within(2s, readToEnd(this));
}
