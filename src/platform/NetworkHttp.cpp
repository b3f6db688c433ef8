#include "platform/NetworkHttp.h"

#include "base/inBackground.h"
#include "base/Problem.h"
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

// 0 until the head has come. Qt also reports an interim one, such as "103 Early Hints", which the real one follows.
static int statusOf(const QNetworkReply &reply)
{
    const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    return status < 200 ? 0 : status;
}

static HttpReply headOf(const QNetworkReply &reply)
{
    HttpReply head{statusOf(reply), {}, {}};
    for (const auto &[name, value] : reply.rawHeaderPairs())
        head.headers[name.toLower()] = value;
    return head;
}

static bool hasFailed(const QNetworkReply &reply)
{
    // Qt counts a status of 400 and more as an error, too, though the answer is whole.
    const bool isOnlyStatus = statusOf(reply) >= 400 && reply.error() >= QNetworkReply::ContentAccessDenied &&
                              reply.error() != QNetworkReply::ProtocolFailure;
    return reply.error() != QNetworkReply::NoError && !isOnlyStatus;
}

static bool isUnwanted(const QNetworkReply &reply, const HttpRequest &request)
{
    return statusOf(reply) != 0 && request.wantsBody && !request.wantsBody(headOf(reply));
}

static bool isTooLong(const QNetworkReply &reply, const HttpRequest &request)
{
    return reply.bytesAvailable() > request.mostBytes;
}

static Problem noAnswer(const QUrl &url)
{
    return Problem(u"%1 did not answer. Check your connection and try again."_s.arg(url.host()));
}

static HttpReplyTooLong tooLong(const QUrl &url)
{
    return HttpReplyTooLong(u"The answer of %1 is too long."_s.arg(url.host()));
}

static Problem problemOf(const QNetworkReply &reply)
{
    if (reply.error() == QNetworkReply::SslHandshakeFailedError)
        return Problem(u"The connection to %1 isn’t secure, so nothing was sent."_s.arg(reply.url().host()));
    // It is damaged, or grows so much that Qt takes it for an attack.
    if (reply.error() == QNetworkReply::UnknownContentError)
        return Problem(u"The answer of %1 can’t be decompressed."_s.arg(reply.url().host()));
    return noAnswer(reply.url());
}

static HttpReply outcomeOf(QNetworkReply &reply, const HttpRequest &request)
{
    HttpReply answer = headOf(reply);
    if (isUnwanted(reply, request))
        return answer;
    if (isTooLong(reply, request))
        throw tooLong(request.url);
    if (answer.status == 0 || hasFailed(reply))
        throw problemOf(reply);
    answer.body = reply.readAll();
    return answer;
}

static Task<> progressOf(QNetworkReply *reply)
{
    Waiting progress;
    QObject::connect(reply, &QNetworkReply::metaDataChanged, &progress, &Waiting::wake);
    QObject::connect(reply, &QNetworkReply::readyRead, &progress, &Waiting::wake);
    QObject::connect(reply, &QNetworkReply::errorOccurred, &progress, &Waiting::wake);
    QObject::connect(reply, &QNetworkReply::finished, &progress, &Waiting::wake);
    co_await progress;
}

NetworkHttp::NetworkHttp(const OwnCertificate &own) : m_own(own), m_proxies(new Proxies)
{
    m_manager.setProxyFactory(m_proxies); // Which it owns from now on.
}

Task<HttpReply> NetworkHttp::send(HttpRequest request)
{
    if (request.receiver)
        co_return co_await download(std::move(request));
    const QUrl url = request.url;
    const std::chrono::milliseconds limit = request.limit;
    std::optional<HttpReply> reply = co_await within(limit, exchange(std::move(request)));
    if (!reply)
        throw noAnswer(url);
    co_return std::move(*reply);
}

Task<HttpReply> NetworkHttp::exchange(HttpRequest request)
{
    const std::unique_ptr<QNetworkReply> reply = co_await begin(request);
    while (!reply->isFinished() && !hasFailed(*reply) && !isUnwanted(*reply, request) && !isTooLong(*reply, request))
        co_await progressOf(reply.get());
    co_return outcomeOf(*reply, request);
}

Task<HttpReply> NetworkHttp::download(HttpRequest request)
{
    const std::unique_ptr<QNetworkReply> reply = co_await begin(request);
    // With so much unread, Qt reads no further and the server has to wait.
    reply->setReadBufferSize(512 * 1024);
    qint64 received = 0;
    while (!hasFailed(*reply) && !isUnwanted(*reply, request)) {
        if (const QByteArray piece = reply->readAll(); !piece.isEmpty()) {
            received += piece.size();
            if (received > request.mostBytes)
                throw tooLong(request.url);
            co_await request.receiver(piece);
        } else if (reply->isFinished()) {
            break;
        } else if (!co_await within(request.limit, progressOf(reply.get()))) {
            throw noAnswer(request.url);
        }
    }
    co_return outcomeOf(*reply, request);
}

Task<std::unique_ptr<QNetworkReply>> NetworkHttp::begin(HttpRequest request)
{
    // The system may have to run a script for this, or to ask the network.
    if (!isLoopback(request.url)) {
        const QNetworkProxyQuery query(request.url);
        m_proxies->known[request.url.host()] = co_await inBackground(&QNetworkProxyFactory::systemProxyForQuery, query);
    }

    const QNetworkRequest made = networkRequest(request, m_own);
    if (request.method == "GET")
        co_return std::unique_ptr<QNetworkReply>(m_manager.get(made));
    co_return std::unique_ptr<QNetworkReply>(m_manager.sendCustomRequest(made, request.method, request.body));
}
