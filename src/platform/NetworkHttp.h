#pragma once

#include "platform/Http.h"

#include <QNetworkAccessManager>
#include <QSslCertificate>

/// A server with a self-signed certificate.
struct OwnCertificate
{
    /// Only for this scheme, host and port.
    QUrl server;
    QList<QSslCertificate> certificates;
};

/// Calls over the network. They keep nothing: no cookies, no cache, no passwords.
class NetworkHttp final : public Http
{
public:
    explicit NetworkHttp(const OwnCertificate &own = {});

    Task<HttpReply> send(HttpRequest request) override;

private:
    class Proxies;

    Task<HttpReply> exchange(HttpRequest request);
    Task<HttpReply> download(HttpRequest request);
    /// Deleting the reply ends the transfer.
    Task<std::unique_ptr<QNetworkReply>> begin(HttpRequest request);

    OwnCertificate m_own;
    Proxies *m_proxies;
    QNetworkAccessManager m_manager;
};
