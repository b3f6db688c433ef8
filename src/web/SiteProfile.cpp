#include "web/SiteProfile.h"

#include "platform/WebSite.h"

#include <QBuffer>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

void SiteProfile::registerScheme()
{
    QWebEngineUrlScheme scheme(WebSite::scheme.data());
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    // Modules and fonts are fetched under the rules of CORS.
    scheme.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled);
    if (QWebEngineUrlScheme::schemeByName(scheme.name()) != scheme)
        QWebEngineUrlScheme::registerScheme(scheme);
}

SiteProfile::SiteProfile(WebSite &site) : m_server(site)
{
    m_profile.setOffTheRecord(true);
    m_profile.installUrlSchemeHandler(WebSite::scheme.data(), &m_server);
    m_profile.setUrlRequestInterceptor(&m_fence);
}

// The engine keeps for ever what a private scheme gave it, and Qt 6.4 has no way to set a header but to append it to
// the type. The charset must stand before it, or a page shows as plain text, yet it is lost: so a page begins with a
// byte order mark, and its style sheets and scripts take its encoding.
static void replyUncached(QWebEngineUrlRequestJob *job, WebSite::Resource resource)
{
    QIODevice *body = resource.file.release();
    if (!body) {
        auto *buffer = new QBuffer;
        buffer->setData(resource.type == "text/html" ? "\xEF\xBB\xBF" + resource.bytes : resource.bytes);
        buffer->open(QIODevice::ReadOnly);
        body = buffer;
    }
    body->setParent(job);
    // The interceptor never hears of the WebSocket of a shared worker, and the policy in a page doesn't hold there.
    const QByteArray policy = "\nContent-Security-Policy: connect-src morviksite: data: blob:"
                              // The name of a server that is looked up can carry what a script knows.
                              "\nX-DNS-Prefetch-Control: off";
    job->reply(resource.type + "; charset=utf-8\nCache-Control: no-store" + policy, body);
}

void SiteProfile::Server::requestStarted(QWebEngineUrlRequestJob *job)
{
    if (std::optional<WebSite::Resource> resource = site.serve(job->requestUrl()))
        replyUncached(job, std::move(*resource));
    else
        job->fail(QWebEngineUrlRequestJob::UrlNotFound);
}

void SiteProfile::Fence::interceptRequest(QWebEngineUrlRequestInfo &request)
{
    const QString scheme = request.requestUrl().scheme();
    if (scheme != WebSite::scheme && scheme != u"data" && scheme != u"blob")
        request.block(true);
}
