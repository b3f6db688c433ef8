#pragma once

#include <QFile>
#include <QMimeDatabase>
#include <QTcpServer>
#include <QTcpSocket>

/// A web site on the loopback: the pages that a test has written, then the files of a folder.
class SiteServer : public QTcpServer
{
public:
    /// HTML by path, or a whole answer that begins with "HTTP/". An empty one leaves the request waiting.
    QHash<QString, QByteArray> pages;
    QString folder;
    /// The heads that came.
    QList<QByteArray> requests;

    explicit SiteServer(const QString &folder = {}) : folder(folder)
    {
        listen(QHostAddress::LocalHost);
        m_port = serverPort();
        connect(this, &QTcpServer::pendingConnectionAvailable, this, [this] { serve(nextPendingConnection()); });
    }

    QUrl url(const QString &path) const { return QStringLiteral("http://127.0.0.1:%1").arg(m_port) + path; }
    /// After close().
    bool listenAgain() { return listen(QHostAddress::LocalHost, m_port); }

    static QByteArray answer(const QByteArray &statusAndHeaders, const QByteArray &body = {})
    {
        return "HTTP/1.1 " + statusAndHeaders +
               "\r\nConnection: close\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
    }

private:
    void serve(QTcpSocket *socket)
    {
        connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
            if (!socket->peek(socket->bytesAvailable()).contains("\r\n\r\n"))
                return;
            requests.append(socket->readAll());
            const QByteArray reply = answerFor(QUrl::fromEncoded(requests.last().split(' ').value(1)).path());
            if (reply.isEmpty())
                return;
            socket->write(reply);
            socket->disconnectFromHost();
        });
    }

    QByteArray answerFor(const QString &path) const
    {
        const QByteArray html = "\r\nContent-Type: text/html; charset=utf-8";
        if (pages.contains(path)) {
            const QByteArray page = pages[path];
            return page.isEmpty() || page.startsWith("HTTP/") ? page : answer("200 OK" + html, page);
        }
        QFile file(folder + path);
        if (folder.isEmpty() || path.contains("..") || !file.open(QFile::ReadOnly))
            return answer("404 Not Found" + html, "<title>Not found</title>There is no such page.");
        const QString type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name();
        return answer("200 OK\r\nContent-Type: " + type.toLatin1(), file.readAll());
    }

    quint16 m_port = 0;
};
