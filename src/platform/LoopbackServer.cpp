#include "platform/LoopbackServer.h"

#include "base/Problem.h"

#include <sys/socket.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

quint16 LoopbackServer::start(const QHostAddress &address)
{
    if (!listen(address))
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

Task<bool> LoopbackConnection::read(QByteArray *text, qsizetype most)
{
    // A long text comes in several rounds, also when it is there already, so that the window stays live.
    const qsizetype atOnce = std::min<qsizetype>(most, 256 * 1024);
    const qsizetype size = text->size();
    while (true) {
        co_await untilReady(m_socket.number(), QSocketNotifier::Read);
        text->resize(size + atOnce);
        const ssize_t count = ::recv(m_socket.number(), text->data() + size, atOnce, MSG_DONTWAIT);
        const bool isEarly = isOnlyEarly(count);
        text->resize(size + std::max<ssize_t>(count, 0));
        if (!isEarly)
            co_return count > 0;
    }
}

Task<> LoopbackConnection::write(QByteArray bytes)
{
    for (qsizetype written = 0; written < bytes.size();) {
        const ssize_t count =
            ::send(m_socket.number(), bytes.constData() + written, bytes.size() - written, MSG_DONTWAIT | MSG_NOSIGNAL);
        if (isOnlyEarly(count))
            co_await untilReady(m_socket.number(), QSocketNotifier::Write);
        else if (count < 0)
            co_return;
        else
            written += count;
    }
}

static Task<> readToEnd(LoopbackConnection *connection)
{
    QByteArray ignored;
    while (co_await connection->read(&ignored, 64 * 1024))
        ignored.clear();
}

Task<> LoopbackConnection::finish()
{
    ::shutdown(m_socket.number(), SHUT_WR);
    co_await within(2s, readToEnd(this));
}
