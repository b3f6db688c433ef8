#pragma once

#include <QQuickWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlSchemeHandler>

class WebSite;

/// The profile of one page that a WebSite serves. It keeps nothing on the disk, and lets no request reach the network.
class SiteProfile
{
public:
    /// The engine hears of schemes only before its first profile is made.
    static void registerScheme();

    explicit SiteProfile(WebSite &site);

    QQuickWebEngineProfile &profile() { return m_profile; }

private:
    class Server final : public QWebEngineUrlSchemeHandler
    {
    public:
        explicit Server(WebSite &site) : site(site) {}
        void requestStarted(QWebEngineUrlRequestJob *job) override;

        WebSite &site;
    };

    /// A policy in the page is not enough: an SVG file has none, and may hold scripts.
    class Fence final : public QWebEngineUrlRequestInterceptor
    {
    public:
        void interceptRequest(QWebEngineUrlRequestInfo &request) override;
    };

    Server m_server;
    Fence m_fence;
    QQuickWebEngineProfile m_profile;
};
