#pragma once

#include "platform/WebEngine.h"
#include "web/HangGuard.h"
#include "web/HostBridge.h"
#include "web/IsolatedWorld.h"
#include "web/SiteProfile.h"

#include <QDeadlineTimer>
#include <QQuickItem>
#include <QWebEngineCertificateError>
#include <QWebEngineContextMenuRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNavigationRequest>

class QQmlComponent;
class QQuickWidget;
class QWebEngineHistory;

/// A page that a window can host. It drives a QuietView, since Qt offers its view to QML only.
class QuickView final : public QObject, public WebView
{
    Q_OBJECT

public:
    /// The item is null when the component can't be made. `sharedProfile` outlives the view, which uses it unless it
    /// has a site or is off the record.
    QuickView(QQmlComponent &quietView, QQuickWebEngineProfile &sharedProfile, WebViewListener &listener,
        const WebViewOptions &options);
    ~QuickView() override;

    QQuickItem *item() const override { return m_item.get(); }
    WebViewState state() const override { return m_state; }

    void load(const QUrl &url) override;
    void loadText(const QString &html, const QUrl &base) override;
    void reload(bool pastCache) override;
    void stop() override;
    int placeAfter(int steps) const override;
    void travelTo(int place) override;
    double zoom() const override { return m_item->property("zoomFactor").toDouble(); }
    void setZoom(double factor) override;
    void edit(WebEdit edit) override;
    void runScript(int call, const QString &body, const QJsonObject &arguments) override;
    void takePicture(int call) override;
    void answerMessage(int number, const QJsonObject &answer) override;

    // What the QuietView calls.
    Q_INVOKABLE void readHistory();
    Q_INVOKABLE void noteProgress(int percent);
    Q_INVOKABLE void noteDownload(const QUrl &url);
    Q_INVOKABLE void decide(QWebEngineNavigationRequest *request);
    Q_INVOKABLE void noteNewWindow(const QUrl &url);
    Q_INVOKABLE void noteDeath();
    Q_INVOKABLE void readConsole(const QString &line);
    Q_INVOKABLE void readError(const QString &message, const QString &source, int line);
    Q_INVOKABLE void offerMenu(QWebEngineContextMenuRequest *request);
    Q_INVOKABLE void offerToolTip(const QString &text);

private slots:
    void noteLoad(const QWebEngineLoadingInfo &load);
    void judgeCertificate(QWebEngineCertificateError error);

private:
    QWebEngineHistory *history() const;
    void runUnseen();
    bool eventFilter(QObject *watched, QEvent *event) override;
    /// The page is to be left.
    void askForLife();
    void beginLoad();
    void arrive();
    void endLoad();
    void limitFrames();

    WebViewListener &m_listener;
    const QByteArray m_trustedCertificate;
    const bool m_isInline;
    IsolatedWorld m_world;
    HostBridge m_bridge;
    WebViewState m_state;
    /// A load has begun, and its document has yet to replace the old one.
    bool m_awaitsDocument = false;
    /// The load was stopped, or its process has gone. Qt tells of its end only afterwards.
    bool m_hasEnded = false;
    /// Those that the page has asked for since a minute before `m_frameSpan` expires.
    int m_frameCount = 0;
    QDeadlineTimer m_frameSpan;
    // These outlive the item. Null unless the options ask for them.
    std::unique_ptr<SiteProfile> m_siteProfile;
    std::unique_ptr<QQuickWebEngineProfile> m_ownProfile;
    std::unique_ptr<QQuickWidget> m_unseenHost;
    std::unique_ptr<QQuickItem> m_item;
    /// Null without an item.
    std::optional<HangGuard> m_hangGuard;
};
