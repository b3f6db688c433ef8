#pragma once

#include "base/Task.h"
#include "platform/WebEngine.h"

#include <QHash>
#include <QObject>
#include <QTimer>

#include <functional>

struct WebTimeouts
{
    /// For a script or a picture.
    std::chrono::milliseconds answer = std::chrono::seconds(15);
    /// For the document of a load.
    std::chrono::milliseconds load = std::chrono::seconds(60);
};

/// A web page with its history. It costs nothing until it first loads something: then it makes its view, which it owns
/// and a window only hosts.
///
/// The page can do nothing to the computer: dialogs, log-ins, permissions, downloads and new windows are refused.
/// From inside one of its signals or its policy it is destroyed with deleteLater().
class WebPage : public QObject, private WebViewListener
{
    Q_OBJECT

public:
    /// Says whether a navigation may happen, also one of load(). A new tab is never made, whatever it answers.
    using Policy = std::function<bool(const WebNavigation &)>;

    WebPage(WebEngine &engine, Policy policy, WebTimeouts timeouts = {}, WebViewOptions options = {});
    ~WebPage() override;

    /// Null until the first load.
    QQuickItem *item() const { return m_view ? m_view->item() : nullptr; }
    /// Of the document that is shown. Empty until the first has arrived.
    QUrl url() const { return m_state.url; }
    /// Empty when the page has none.
    QString title() const { return m_state.title; }
    bool isLoading() const { return m_state.isLoading; }
    /// From 0 to 1.
    double progress() const { return m_state.progress; }
    /// The nearest first.
    QList<WebHistoryItem> backItems() const { return m_state.back; }
    QList<WebHistoryItem> forwardItems() const { return m_state.forward; }
    double zoom() const { return m_view ? m_view->zoom() : 1; }

    void load(const QUrl &url);
    /// The document gets the origin of `base`, which is not fetched. The policy is asked for a data: address.
    void loadText(const QString &html, const QUrl &base);
    void reload();
    void reloadPastCache();
    void stop();
    /// -1 is one page back. Nothing happens beyond the ends of the history.
    void travel(int steps);
    void setZoom(double factor);
    void edit(WebEdit edit);

    /// Runs `body` as an async function in the main frame's isolated world, where the page's own scripts can't see it.
    /// Its parameters are the members of `arguments`. Gives the awaited result, and null for `undefined`.
    ///
    /// Throws the script's own message, or noAnswer() when the document goes or the timeout passes.
    Task<QJsonValue> evaluate(QString body, QJsonObject arguments = {});
    /// Of what is visible. Null when the view is in no window. Throws noAnswer() like evaluate().
    Task<QImage> picture();
    static QString noAnswer();

    // Each settles the promise that the page's script got for its message.
    void answer(const WebMessage &message, const QJsonValue &value);
    void reject(const WebMessage &message, const QString &error);

signals:
    void itemChanged();
    void urlChanged();
    void titleChanged();
    void loadingChanged();
    void progressChanged();
    void historyChanged();

    void started();
    /// The new document has replaced the old one.
    void committed();
    /// Also with an HTTP status such as 404, when there is a page to show.
    void finished();
    /// Not for a load that was stopped or that the policy refused. `url` is empty when the document had arrived.
    void failed(const QUrl &url, const QString &sentence);
    /// The server has answered without a document, so the old one stays.
    void gaveNothing(const QUrl &url);
    void refusedDownload(const QUrl &url);
    /// For the first uncaught error of a document in a file of the page's WebSite. Line 0 is unknown.
    void scriptFailed(const QUrl &source, int line);
    void messagePosted(const WebMessage &message);

    void toolTipRequested(const QString &text);
    void menuRequested(QPoint position, const QList<WebEdit> &possible);

private:
    class Call;

    bool allows(const WebNavigation &navigation) override;
    void stateChanged() override;
    void loadStarted() override;
    void documentArrived() override;
    void loadFinished() override;
    void loadFailed(const QUrl &url, WebError error) override;
    void loadGaveNothing() override { emit gaveNothing(m_destination); }
    void downloadRefused(const QUrl &url) override { emit refusedDownload(url); }
    void processDied() override;
    void scriptAnswered(int call, const QJsonObject &answer) override;
    void hostCalled(const WebMessage &message) override { emit messagePosted(message); }
    void errorUncaught(const QUrl &source, int line) override;
    void pictureTaken(int call, const QImage &picture) override;
    void toolTipWanted(const QString &text) override { emit toolTipRequested(text); }
    void menuWanted(QPoint position, const QList<WebEdit> &possible) override;

    bool makeView(const QUrl &destination);
    void giveUpLoading();
    void giveUpCalls();

    WebEngine &m_engine;
    Policy m_policy;
    WebTimeouts m_timeouts;
    WebViewOptions m_options;
    WebViewState m_state;
    /// Where the main frame is going, until the document has arrived.
    QUrl m_destination;
    /// Its place in the history, if it goes there by a step through that.
    std::optional<int> m_place;
    /// Since the last load, reload, link or step through the history.
    bool m_hasDied = false;
    /// In the document that is shown.
    bool m_hasScriptFailed = false;
    /// Runs until the document arrives. What it goes on loading may take as long as it likes, such as a growing log.
    QTimer m_silence;
    QHash<int, Call *> m_calls;
    int m_lastCall = 0;
    std::unique_ptr<WebView> m_view;
};
