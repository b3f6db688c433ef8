#pragma once

#include "platform/WebEngine.h"
#include "platform/WebSite.h"

#include <QObject>
#include <QPointer>

#include <functional>

/// A page without an engine. A load arrives and finishes on the next turn of the event loop, unless it is held.
class FakeWebView final : public QObject, public WebView
{
public:
    /// What was asked for by load(), reload() and travelTo(), and allowed.
    QList<QUrl> loads;
    /// True leaves each load to arrive(), finish() and fail().
    bool holdsLoads = false;
    /// Gives {"value": …} or {"error": "…"} for a script. Without it no script is answered.
    std::function<QJsonObject(const QString &body, const QJsonObject &arguments)> answer;
    QImage picture;
    /// What loadText() was given.
    QString text;
    /// By the number of the message.
    QMap<int, QJsonObject> answersToPage;
    WebViewListener &listener;
    const WebViewOptions options;

    FakeWebView(WebViewListener &listener, const WebViewOptions &options) : listener(listener), options(options) {}

    QQuickItem *item() const override { return nullptr; }
    WebViewState state() const override
    {
        const WebHistoryItem shown = m_history.value(m_index);
        WebViewState state{shown.url, shown.title, m_isLoading, m_progress, {}, m_history.mid(m_index + 1)};
        for (qsizetype i = m_index - 1; i >= 0; --i)
            state.back.append(m_history[i]);
        return state;
    }

    void load(const QUrl &url) override { navigate({.url = url, .isOfLoad = true}); }
    void loadText(const QString &html, const QUrl &) override
    {
        text = html;
        load(QUrl("data:text/html,"));
    }
    void reload(bool) override { travelTo(m_index); }
    void stop() override { endLoad(); }
    int placeAfter(int steps) const override { return m_index + steps; }
    void travelTo(int place) override { begin({m_history.value(place).url}, place); }
    double zoom() const override { return m_zoom; }
    void setZoom(double factor) override { m_zoom = factor; }
    void edit(WebEdit) override {}
    void runScript(int call, const QString &body, const QJsonObject &arguments) override
    {
        if (answer)
            listener.scriptAnswered(call, answer(body, arguments));
    }
    void takePicture(int call) override { listener.pictureTaken(call, picture); }
    void answerMessage(int number, const QJsonObject &given) override { answersToPage[number] = given; }

    /// What the page or the user does in it. False when it is refused.
    bool navigate(const WebNavigation &navigation) { return begin(navigation, -1); }
    void setTitle(const QString &title)
    {
        m_history[m_index].title = title;
        listener.stateChanged();
    }
    void setProgress(double progress)
    {
        m_progress = progress;
        listener.stateChanged();
    }
    void arrive()
    {
        if (options.site)
            options.site->serve(loads.last());
        if (m_nextIndex < 0)
            m_history = m_history.mid(0, m_index + 1) << WebHistoryItem{loads.last()};
        m_index = m_nextIndex < 0 ? m_history.size() - 1 : m_nextIndex;
        listener.stateChanged();
        listener.documentArrived();
    }
    void finish()
    {
        endLoad();
        listener.loadFinished();
    }
    /// As for HTTP status 204.
    void giveNothing()
    {
        endLoad();
        listener.loadGaveNothing();
    }
    void fail(WebError error)
    {
        endLoad();
        listener.loadFailed(loads.last(), error);
    }

private:
    bool begin(const WebNavigation &navigation, qsizetype index)
    {
        if (!listener.allows(navigation))
            return false;
        if (navigation.target != WebNavigation::Target::mainFrame)
            return true;
        loads.append(navigation.url);
        m_nextIndex = index;
        m_isLoading = true;
        setProgress(0);
        listener.loadStarted();
        const auto complete = [this, count = loads.size()] {
            if (holdsLoads || !m_isLoading || count != loads.size())
                return;
            arrive();
            finish();
        };
        QMetaObject::invokeMethod(this, complete, Qt::QueuedConnection);
        return true;
    }
    void endLoad()
    {
        m_isLoading = false;
        setProgress(1);
    }

    QList<WebHistoryItem> m_history;
    qsizetype m_index = -1;
    /// Negative for a load that adds to the history.
    qsizetype m_nextIndex = -1;
    bool m_isLoading = false;
    double m_progress = 0;
    double m_zoom = 1;
};

class FakeWebEngine final : public WebEngine
{
public:
    /// In the order in which they were made. Null once its page is gone.
    QList<QPointer<FakeWebView>> views;
    /// Makes the views in place of this one, for a test with real pages.
    WebEngine *real = nullptr;

    std::unique_ptr<WebView> makeView(WebViewListener &listener, const WebViewOptions &options) override
    {
        if (real)
            return real->makeView(listener, options);
        views.append(new FakeWebView(listener, options));
        return std::unique_ptr<WebView>(views.last());
    }
};
