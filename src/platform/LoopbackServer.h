#pragma once

#include "base/Timing.h"
#include "platform/Descriptor.h"

#include <QSocketNotifier>
#include <QTcpServer>

/// Waits for connections from programs of this computer, on a port that the system chooses.
class LoopbackServer : public QTcpServer
{
    Q_OBJECT

public:
    /// Throws a Problem when the system allows no more servers.
    quint16 start(const QHostAddress &address = QHostAddress::LocalHost);

signals:
    /// The socket belongs to whoever hears this, and goes into a LoopbackConnection.
    void accepted(int socket);

protected:
    void incomingConnection(qintptr socket) override { emit accepted(int(socket)); }
};

/// One connection, closed with this object. It outlives the tasks that it returns.
///
/// It is no QTcpSocket, because that closes when the other side has finished sending, which still waits for an answer.
class LoopbackConnection
{
public:
    explicit LoopbackConnection(int socket) : m_socket(socket) {}

    /// Waits for bytes and appends at most so many to the text. False when none come any more, because the other side
    /// has finished sending or the connection is lost.
    Task<bool> read(QByteArray *text, qsizetype most);
    /// The task's result, or std::nullopt when the other side breaks the connection first, as the agent does to give up
    /// a question: then the task ends where it waits. Whoever has only finished sending still gets the answer.
    template <class T>
    Task<std::optional<T>> whileAwaited(Task<T> task);
    /// Waits until the system has taken all bytes. Those for a lost connection are dropped.
    Task<> write(QByteArray bytes);
    /// Says that nothing more comes, and gives the other side a moment to read what it was sent: to close while it is
    /// still sending would take that from it.
    Task<> finish();

private:
    const Descriptor m_socket;
};

template <class T>
Task<std::optional<T>> LoopbackConnection::whileAwaited(Task<T> task)
{
    Task<T> awaited = std::move(task);
    LimitedWait end(noLimit, awaited.frame());
    QSocketNotifier loss(m_socket.number(), QSocketNotifier::Exception);
    QObject::connect(&loss, &QSocketNotifier::activated, &end, [&] {
        loss.setEnabled(false);
        end.wake();
    });
    if (co_await end)
        co_return co_await awaited;
    co_return std::nullopt;
}
