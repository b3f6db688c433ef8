#pragma once

#include "platform/NetworkHttp.h"
#include "tests/HttpServer.h"

#include <QProcess>
#include <QSslKey>
#include <QSslSocket>

/// The same behind TLS, with a certificate that only ownCertificate() vouches for.
class HttpsServer : public HttpServer
{
public:
    using HttpServer::HttpServer;

    QString address() const { return HttpServer::address().replace("http:", "https:"); }
    OwnCertificate ownCertificate() const { return {address(), QSslCertificate::fromData(m_pem)}; }
    /// The key and the certificate.
    QByteArray pem() const { return m_pem; }

protected:
    void incomingConnection(qintptr descriptor) override
    {
        auto *socket = new QSslSocket(this);
        socket->setSocketDescriptor(descriptor);
        socket->setLocalCertificate(QSslCertificate(m_pem));
        socket->setPrivateKey(QSslKey(m_pem, QSsl::Ec));
        socket->startServerEncryption();
        addPendingConnection(socket);
    }

private:
    static QByteArray keyAndCertificate()
    {
        QProcess openssl;
        openssl.start("openssl", {"req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes",
                                     "-subj", "/", "-addext", "subjectAltName=IP:127.0.0.1", "-keyout", "-"});
        openssl.waitForFinished();
        return openssl.readAllStandardOutput();
    }

    const QByteArray m_pem = keyAndCertificate();
};
