#pragma once

#include <QTcpServer>
#include <QTcpSocket>

/// Answers every request on the loopback with the same bytes, or takes it and stays silent.
class HttpServer : public QTcpServer
{
public:
    /// What came, as it came.
    QList<QByteArray> requests;
    QByteArray answer;
    /// For these paths, in place of `answer`.
    QHash<QByteArray, QByteArray> answersByPath;
    /// False leaves the connection open, as if more of the answer were to come.
    bool closes = true;

    explicit HttpServer(const QByteArray &answer = {}) : answer(answer)
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::pendingConnectionAvailable, this, [this] { serve(nextPendingConnection()); });
    }

    QString address() const { return QStringLiteral("http://127.0.0.1:%1").arg(serverPort()); }

private:
    void serve(QTcpSocket *socket)
    {
        const qsizetype index = requests.size();
        requests.append(QByteArray());
        connect(socket, &QTcpSocket::readyRead, this, [this, socket, index] {
            requests[index] += socket->readAll();
            const QByteArray chosen = answersByPath.value(requests[index].split(' ').value(1), answer);
            if (chosen.isEmpty() || !isWhole(requests[index]))
                return;
            socket->write(chosen);
            if (closes)
                socket->disconnectFromHost();
        });
    }

    static bool isWhole(const QByteArray &request)
    {
        const qsizetype headEnd = request.indexOf("\r\n\r\n");
        const qsizetype length = request.toLower().indexOf("content-length: ");
        const qsizetype bodySize = length < 0 ? 0 : request.mid(length + 16).split('\r')[0].toLongLong();
        return headEnd >= 0 && request.size() >= headEnd + 4 + bodySize;
    }
};
