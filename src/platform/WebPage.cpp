/*
 * Turns calls on a page into calls on its view, and what the view reports into signals. The first
 * load makes the view; the getters read m_state, a copy that stateChanged() renews. m_destination
 * and m_place hold where the main frame is heading until the document arrives, so that
 * processDied() can set out again. Scripts and pictures wait as coroutines on Call objects, which
 * m_calls finds by number. They wake with an answer, or without one after a timeout, a new
 * document, a dead process or the end of the page.
 */
#include "platform/WebPage.h"

#include "base/Problem.h"
#include "base/Waiting.h"
#include "platform/WebSite.h"

#include <QPointer>

using namespace Qt::StringLiterals;

/// A script or a picture that the view has yet to answer. It may outlive the page.
class WebPage::Call : public Waiting
{
public:
    // Each call gets a fresh number, so a late answer to an earlier one finds no entry and is
    // dropped.
    explicit Call(WebPage &page) : Waiting(page.m_timeouts.answer), number(++page.m_lastCall), m_page(&page)
    {
        page.m_calls.insert(number, this);
    }
    // After a timeout the entry is still in m_calls and must go, or a late answer would reach a
    // destroyed object.
    ~Call() override
    {
        if (m_page)
            m_page->m_calls.remove(number);
    }

    const int number;
    std::optional<QJsonObject> answer;
    std::optional<QImage> picture;

private:
    QPointer<WebPage> m_page;
};

static QString sentenceFor(WebError error)
{
    switch (error) {
    case WebError::unknownName:
        return u"No server with this name was found."_s;
    case WebError::refused:
        return u"The server refused the connection."_s;
    case WebError::noNetwork:
        return u"The network can’t be reached."_s;
    case WebError::timeOver:
        return u"The server took too long to answer."_s;
    case WebError::certificate:
        return u"This site’s certificate can’t be trusted."_s;
    case WebError::tooManyRedirects:
        return u"The page redirects too many times."_s;
    case WebError::tooManyFrames:
        return u"The page was stopped, because it went on adding frames."_s;
    case WebError::other:
        break;
    }
    return u"The page could not be loaded."_s;
}

WebPage::WebPage(WebEngine &engine, Policy policy, WebTimeouts timeouts, WebViewOptions options)
    : m_engine(engine)
    , m_policy(std::move(policy))
    , m_timeouts(timeouts)
    , m_options(options)
{
    m_silence.setSingleShot(true);
    m_silence.setInterval(timeouts.load);
    connect(&m_silence, &QTimer::timeout, this, &WebPage::giveUpLoading);
}

WebPage::~WebPage()
{
    // The coroutines are woken while m_calls still exists. They find no answer and throw.
    giveUpCalls();
}

// False when there can be none, which has been told as the failure to reach `destination`.
bool WebPage::makeView(const QUrl &destination)
{
    try {
        m_view = m_engine.makeView(*this, m_options);
    } catch (const Problem &problem) {
        emit failed(destination, problem.sentence());
        return false;
    }
    emit itemChanged();
    return true;
}

void WebPage::load(const QUrl &url)
{
    if (!m_view && !makeView(url))
        return;
    m_hasDied = false;
    // All this is set before the view is called, because the view may call back from inside
    // load().
    m_destination = url;
    m_place.reset();
    m_view->load(url);
}

void WebPage::loadText(const QString &html, const QUrl &base)
{
    if (m_view || makeView(base))
        m_view->loadText(html, base);
}

void WebPage::reload()
{
    m_hasDied = false;
    // Only a view can give m_state an address, so a page without a view stops here.
    if (!url().isEmpty())
        m_view->reload(false);
}

void WebPage::reloadPastCache()
{
    m_hasDied = false;
    if (!url().isEmpty())
        m_view->reload(true);
}

void WebPage::stop()
{
    if (m_view)
        m_view->stop();
}

void WebPage::travel(int steps)
{
    // Both lists are empty before there is a view, so this also guards m_view. With two items
    // behind and none ahead, -1 and -2 pass, and 1 does not.
    if (steps == 0 || steps < -m_state.back.size() || steps > m_state.forward.size())
        return;
    m_hasDied = false;
    // Kept as a place rather than as steps, because steps count from wherever the page is heading
    // by then. processDied() can so repeat the same journey.
    m_place = m_view->placeAfter(steps);
    m_view->travelTo(*m_place);
}

void WebPage::setZoom(double factor)
{
    if (m_view)
        m_view->setZoom(factor);
}

void WebPage::edit(WebEdit edit)
{
    if (m_view)
        m_view->edit(edit);
}

Task<QJsonValue> WebPage::evaluate(QString body, QJsonObject arguments)
{
    if (url().isEmpty())
        throw Problem(noAnswer());
    Call call(*this);
    m_view->runScript(call.number, body, arguments);
    // The page may be gone after this line, so what follows uses only the local call and a static
    // method.
    co_await call;
    if (!call.answer)
        throw Problem(noAnswer());
    if (call.answer->contains(u"error"))
        throw Problem(call.answer->value(u"error").toString());
    co_return call.answer->value(u"value");
}

Task<QImage> WebPage::picture()
{
    if (url().isEmpty())
        throw Problem(noAnswer());
    Call call(*this);
    m_view->takePicture(call.number);
    co_await call;
    if (!call.picture)
        throw Problem(noAnswer());
    co_return *call.picture;
}

QString WebPage::noAnswer()
{
    return u"The page did not answer."_s;
}

void WebPage::answer(const WebMessage &message, const QJsonValue &value)
{
    m_view->answerMessage(message.number, {{u"value"_s, value}});
}

void WebPage::reject(const WebMessage &message, const QString &error)
{
    m_view->answerMessage(message.number, {{u"error"_s, error}});
}

bool WebPage::allows(const WebNavigation &navigation)
{
    const bool isAllowed = m_policy(navigation);
    if (isAllowed && navigation.target == WebNavigation::Target::mainFrame)
        m_destination = navigation.url;
    // A link counts as a new wish: the next crash is retried again, and by address instead of by a
    // place in the history.
    if (navigation.link != WebNavigation::Link::none) {
        m_hasDied = false;
        m_place.reset();
    }
    return isAllowed;
}

void WebPage::stateChanged()
{
    // The whole new state is stored before the first signal, so a slot that reads several getters
    // gets values that belong together.
    const WebViewState former = std::exchange(m_state, m_view->state());
    // A load that is stopped or fails brings no document, so documentArrived() would not end the
    // timer.
    if (!m_state.isLoading)
        m_silence.stop();

    if (m_state.url != former.url)
        emit urlChanged();
    if (m_state.title != former.title)
        emit titleChanged();
    if (m_state.back != former.back || m_state.forward != former.forward)
        emit historyChanged();
    if (m_state.progress != former.progress)
        emit progressChanged();
    if (m_state.isLoading != former.isLoading)
        emit loadingChanged();
}

void WebPage::loadStarted()
{
    m_silence.start();
    emit started();
}

void WebPage::documentArrived()
{
    m_silence.stop();
    m_destination.clear();
    m_place.reset();
    m_hasScriptFailed = false;
    // What still waits was asked of the old document.
    giveUpCalls();
    emit committed();
}

void WebPage::loadFinished()
{
    emit finished();
}

void WebPage::loadFailed(const QUrl &url, WebError error)
{
    emit failed(url, sentenceFor(error));
}

void WebPage::processDied()
{
    giveUpCalls();
    // The first death is repaired silently: a document that had arrived is reloaded, otherwise the
    // journey is begun again. The view is called directly, because the page's own load() would
    // clear m_hasDied and a page that crashes each time would go round forever. A second death
    // before the flag is cleared is reported instead.
    if (std::exchange(m_hasDied, true))
        emit failed(m_destination, u"The page stopped unexpectedly."_s);
    else if (m_destination.isEmpty())
        m_view->reload(false);
    else if (m_place)
        m_view->travelTo(*m_place);
    else
        m_view->load(m_destination);
}

void WebPage::scriptAnswered(int call, const QJsonObject &answer)
{
    // Taking the entry out means that giveUpCalls() can't wake the same call a second time.
    if (Call *waiting = m_calls.take(call)) {
        waiting->answer = answer;
        waiting->wake();
    }
}

void WebPage::errorUncaught(const QUrl &source, int line)
{
    // A script can give itself any address.
    constexpr qsizetype longestPath = 2'048;
    const bool isOfSite = source.scheme() == WebSite::scheme && source.path(QUrl::FullyEncoded).size() <= longestPath;
    // The flag is touched only for an error of the site, so one from elsewhere does not use up the
    // document's single report.
    if (isOfSite && !std::exchange(m_hasScriptFailed, true))
        emit scriptFailed(source, line);
}

void WebPage::pictureTaken(int call, const QImage &picture)
{
    if (Call *waiting = m_calls.take(call)) {
        waiting->picture = picture;
        waiting->wake();
    }
}

void WebPage::menuWanted(QPoint position, const QList<WebEdit> &possible)
{
    emit menuRequested(position, possible);
}

void WebPage::giveUpLoading()
{
    // A copy, because stop() can call back and change m_destination. A stopped load reports no
    // failure, so that is done here by hand.
    const QUrl destination = m_destination;
    m_view->stop();
    loadFailed(destination, WebError::timeOver);
}

void WebPage::giveUpCalls()
{
    // The table is emptied before the walk, because a woken call may be destroyed and then removes
    // itself from m_calls.
    for (Call *call : std::exchange(m_calls, {}))
        call->wake();
}
