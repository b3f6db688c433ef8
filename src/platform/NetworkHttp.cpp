#include "platform/NetworkHttp.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "base/Signal.h"
#include "base/Timing.h"

#include <QHostAddress>
#include <QNetworkProxyFactory>
#include <QNetworkReply>
#include <QSslConfiguration>

using namespace Qt::StringLiterals;

/// Knows the way to each host that was asked about.
class NetworkHttp::Proxies final : public QNetworkProxyFactory
{
public:
    QHash<QString, QList<QNetworkProxy>> known;

    QList<QNetworkProxy> queryProxy(const QNetworkProxyQuery &query) override
    {
        return known.value(query.url().host(), {QNetworkProxy::NoProxy});
    }
};

static bool isLoopback(const QUrl &url)
{
    return url.host() == u"localhost" || QHostAddress(url.host()).isLoopback();
}

static bool isSameServer(const QUrl &one, const QUrl &other)
{
    return one.scheme() == other.scheme() && one.host() == other.host() && one.port(443) == other.port(443);
}

static QNetworkRequest networkRequest(const HttpRequest &request, const OwnCertificate &own)
{
    QNetworkRequest made(request.url);
    made.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    made.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysNetwork);
    made.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    made.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    made.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    made.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
    for (const auto &[name, value] : request.headers)
        made.setRawHeader(name, value);
    if (isSameServer(request.url, own.server)) {
        QSslConfiguration trust = made.sslConfiguration();
        trust.setCaCertificates(own.certificates);
        made.setSslConfiguration(trust);
    }
    return made;
}

// Qt counts a status of 400 and more as an error, too, though the answer is whole.
static bool isWhole(const QNetworkReply &reply)
{
    const QNetworkReply::NetworkError error = reply.error();
    return error == QNetworkReply::NoError ||
           (error >= QNetworkReply::ContentAccessDenied && error != QNetworkReply::ProtocolFailure);
}

static Problem noAnswer(const QUrl &url)
{
    return Problem(u"%1 did not answer. Check your connection and try again."_s.arg(url.host()));
}

static Problem problemOf(const QNetworkReply &reply)
{
    if (reply.error() == QNetworkReply::SslHandshakeFailedError)
        return Problem(u"The connection to %1 isn’t secure, so nothing was sent."_s.arg(reply.url().host()));
    return noAnswer(reply.url());
}

NetworkHttp::NetworkHttp(const OwnCertificate &own) : m_own(own), m_proxies(new Proxies)
{
    m_manager.setProxyFactory(m_proxies); // Which it owns from now on.
}

Task<HttpReply> NetworkHttp::send(HttpRequest request)
{
    const QUrl url = request.url;
    const std::chrono::milliseconds limit = request.limit;
    std::optional<HttpReply> reply = co_await within(limit, exchange(std::move(request)));
    if (!reply)
        throw noAnswer(url);
    co_return std::move(*reply);
}

Task<HttpReply> NetworkHttp::exchange(HttpRequest request)
{
    // The system may have to run a script for this, or to ask the network.
    if (!isLoopback(request.url)) {
        const QNetworkProxyQuery query(request.url);
        m_proxies->known[request.url.host()] = co_await inBackground(&QNetworkProxyFactory::systemProxyForQuery, query);
    }

    const std::unique_ptr<QNetworkReply> reply(
        m_manager.sendCustomRequest(networkRequest(request, m_own), request.method, request.body));
    bool isTooLong = false;
    QObject::connect(reply.get(), &QNetworkReply::readyRead, reply.get(), [&] {
        isTooLong = reply->bytesAvailable() > request.mostBytes;
        if (isTooLong)
            reply->abort();
    });
    co_await Signal(reply.get(), &QNetworkReply::finished);
    if (isTooLong)
        throw Problem(u"The answer of %1 is too long."_s.arg(request.url.host()));
    const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status == 0 || !isWhole(*reply))
        throw problemOf(*reply);

    HttpReply answer{status, {}, reply->readAll()};
    for (const auto &[name, value] : reply->rawHeaderPairs())
        answer.headers[name.toLower()] = value;
    co_return answer;
}
