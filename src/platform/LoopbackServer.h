#pragma once

#include "base/Task.h"
#include "platform/Descriptor.h"

#include <QTcpServer>

/// Waits for connections from programs of this computer, on a port that the system chooses.
class LoopbackServer : public QTcpServer
{
    Q_OBJECT

public:
    /// Throws a Problem when the system allows no more servers.
    quint16 start();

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
    /// Waits until the system has taken all bytes. Those for a lost connection are dropped.
    Task<> write(QByteArray bytes);
    /// Says that nothing more comes, and gives the other side a moment to read what it was sent: to close while it is
    /// still sending would take that from it.
    Task<> finish();

private:
    const Descriptor m_socket;
};
