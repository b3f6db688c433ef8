#include "web/QuickView.h"

#include <QHostAddress>
#include <QMimeData>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItemGrabResult>
#include <QQuickWidget>
#include <QTimer>
#include <QWebEngineHistory>

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// In a minute.
static constexpr int mostFrames = 1'000;

static WebError errorOf(const QWebEngineLoadingInfo &load)
{
    if (load.errorDomain() == QWebEngineLoadingInfo::CertificateErrorDomain)
        return WebError::certificate;
    // Chromium's numbers, which Qt passes on without names.
    switch (load.errorCode()) {
    case -105: // NAME_NOT_RESOLVED
    case -137: // NAME_RESOLUTION_FAILED
        return WebError::unknownName;
    case -102: // CONNECTION_REFUSED
        return WebError::refused;
    case -21:  // NETWORK_CHANGED
    case -106: // INTERNET_DISCONNECTED
    case -109: // ADDRESS_UNREACHABLE
        return WebError::noNetwork;
    case -7:   // TIMED_OUT
    case -118: // CONNECTION_TIMED_OUT
        return WebError::timeOver;
    case -310: // TOO_MANY_REDIRECTS
        return WebError::tooManyRedirects;
    default:
        return WebError::other;
    }
}

// The engine takes a host that ends in a number for an IP address, and drops a wrong one without a word.
static bool hasWrongNumber(const QUrl &url)
{
    bool isNumber = false;
    url.host().section(u'.', -1, -1, QString::SectionSkipEmpty).toULongLong(&isNumber);
    return isNumber && QHostAddress(url.host()).isNull();
}

QuickView::QuickView(QQmlComponent &quietView, QQuickWebEngineProfile &sharedProfile, WebViewListener &listener,
    const WebViewOptions &options)
    : m_listener(listener)
    , m_trustedCertificate(options.trustedCertificate)
    , m_isInline(options.isInline)
    , m_siteProfile(options.site ? std::make_unique<SiteProfile>(*options.site) : nullptr)
    // A profile without a name is off the record.
    , m_ownProfile(options.isOffTheRecord ? std::make_unique<QQuickWebEngineProfile>() : nullptr)
{
    Q_ASSERT(m_trustedCertificate.isEmpty() || options.isOffTheRecord);
    QQuickWebEngineProfile &profile = m_siteProfile  ? m_siteProfile->profile()
                                      : m_ownProfile ? *m_ownProfile
                                                     : sharedProfile;
    const QVariantMap properties{
        {u"owner"_s, QVariant::fromValue(this)}, {u"profile"_s, QVariant::fromValue(&profile)}};
    m_item.reset(qobject_cast<QQuickItem *>(quietView.createWithInitialProperties(properties)));
    if (!m_item)
        return;
    // Not in the QuietView, because QML can't hand on a value without a default constructor: Qt 6.8 warns each time.
    connect(m_item.get(), SIGNAL(loadingChanged(QWebEngineLoadingInfo)), SLOT(noteLoad(QWebEngineLoadingInfo)));
    connect(m_item.get(), SIGNAL(certificateError(QWebEngineCertificateError)),
        SLOT(judgeCertificate(QWebEngineCertificateError)));
    connect(history()->itemsModel(), &QAbstractItemModel::modelReset, this, &QuickView::readHistory);
    auto *scripts = m_item->property("userScripts").value<QObject *>();
    // The bridge must take hold of the page's console before that is silenced.
    for (const QWebEngineScript &script : m_bridge.scripts(options.hostFunctions) + m_world.scripts())
        QMetaObject::invokeMethod(scripts, "insert", Q_ARG(QWebEngineScript, script));
    m_item->installEventFilter(this);
    // The engine draws into a child, which is what keys, the pointer and the wheel reach.
    connect(item(), &QQuickItem::childrenChanged, this, [this] {
        for (QQuickItem *child : m_item->childItems()) {
            child->installEventFilter(this);
            if (m_isInline)
                child->setActiveFocusOnTab(false);
        }
    });
    m_hangGuard.emplace(*m_item);
    if (options.isUnseen)
        runUnseen();
    if (m_isInline) {
        m_item->setProperty("backgroundColor", QColor(Qt::transparent));
        m_item->setActiveFocusOnTab(false);
        m_item->setFlag(QQuickItem::ItemAcceptsDrops, false);
    }
}

// A page can give a drag the address of any file, and would be handed that file when the pointer has left it and comes
// back.
static bool bringsFile(const QEvent &event)
{
    if (event.type() != QEvent::DragEnter && event.type() != QEvent::DragMove && event.type() != QEvent::Drop)
        return false;
    const QList<QUrl> urls = static_cast<const QDropEvent &>(event).mimeData()->urls();
    return std::ranges::any_of(urls, &QUrl::isLocalFile);
}

// Ctrl+Return sends a comment in many pages, and allows what the agent asks for beside them.
static bool isForPageAlone(const QEvent &event)
{
    if (event.type() != QEvent::ShortcutOverride)
        return false;
    const auto &key = static_cast<const QKeyEvent &>(event);
    return key.modifiers().testFlag(Qt::ControlModifier) && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter);
}

bool QuickView::eventFilter(QObject *watched, QEvent *event)
{
    if (bringsFile(*event)) {
        event->ignore();
        return true;
    }
    if (isForPageAlone(*event)) {
        event->accept();
        return true;
    }
    if (watched == m_item.get() || !m_isInline)
        return false;
    // Without `activeFocusOnPress` it would get no clicks, so it takes the focus and gives it back.
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin) {
        if (QQuickItem *former = m_item->window()->activeFocusItem())
            QTimer::singleShot(0, former, [former] { former->forceActiveFocus(); });
    } else if (event->type() == QEvent::Wheel) {
        event->ignore();
        return true;
    }
    return false;
}

// The engine draws the next frame only when a window has taken the last, and a window that is never shown takes none.
void QuickView::runUnseen()
{
    m_unseenHost = std::make_unique<QQuickWidget>(qmlEngine(item()), nullptr);
    m_unseenHost->setAttribute(Qt::WA_DontShowOnScreen);
    m_unseenHost->resize(m_item->size().toSize());
    m_item->setParentItem(m_unseenHost->quickWindow()->contentItem());
    m_item->setProperty("audioMuted", true);
    m_unseenHost->show();
}

QuickView::~QuickView()
{
    // The engine stops what is loading when the view goes, and would tell a listener that is half gone. Not
    // disconnect(), which also takes `destroyed` from the window's QML engine: its next garbage collection would crash.
    if (m_item)
        m_item->blockSignals(true);
}

void QuickView::load(const QUrl &url)
{
    if (hasWrongNumber(url)) {
        m_listener.loadFailed(url, WebError::unknownName);
        return;
    }
    const bool staysInDocument = url.hasFragment() && url.matches(m_state.url, QUrl::RemoveFragment);
    if (!staysInDocument) {
        askForLife();
        beginLoad();
    }
    m_item->setProperty("url", url);
    // Else a new view would begin on the next turn of the event loop, even if it was stopped meanwhile.
    QMetaObject::invokeMethod(item(), "lazyInitialize");
    // Qt tells nothing of such a load.
    if (staysInDocument) {
        m_listener.loadStarted();
        m_listener.documentArrived();
        m_listener.loadFinished();
    }
}

void QuickView::loadText(const QString &html, const QUrl &base)
{
    askForLife();
    beginLoad();
    QMetaObject::invokeMethod(item(), "loadHtml", Q_ARG(QString, html), Q_ARG(QUrl, base));
}

void QuickView::reload(bool pastCache)
{
    askForLife();
    beginLoad();
    QMetaObject::invokeMethod(item(), pastCache ? "reloadAndBypassCache" : "reload");
}

void QuickView::stop()
{
    m_hasEnded = true;
    QMetaObject::invokeMethod(item(), "stop");
    endLoad();
}

int QuickView::placeAfter(int steps) const
{
    return history()->currentItemIndex() + steps;
}

void QuickView::travelTo(int place)
{
    askForLife();
    history()->goToItem(history()->itemAt(place));
}

void QuickView::setZoom(double factor)
{
    m_item->setProperty("zoomFactor", factor);
}

void QuickView::edit(WebEdit edit)
{
    QMetaObject::invokeMethod(item(), "edit", Q_ARG(int, int(edit)));
}

void QuickView::runScript(int call, const QString &body, const QJsonObject &arguments)
{
    const QString source = IsolatedWorld::sourceOfCall(call, body, arguments);
    QMetaObject::invokeMethod(item(), "runInWorld", Q_ARG(QString, source), Q_ARG(int, IsolatedWorld::id));
}

void QuickView::takePicture(int call)
{
    const QSharedPointer<QQuickItemGrabResult> grab = m_item->window() ? m_item->grabToImage() : nullptr;
    if (!grab) {
        m_listener.pictureTaken(call, {});
        return;
    }
    const auto tell = [this, call, grab] { m_listener.pictureTaken(call, grab->image()); };
    connect(grab.get(), &QQuickItemGrabResult::ready, this, tell,
        Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
}

void QuickView::answerMessage(int number, const QJsonObject &answer)
{
    const QString source = HostBridge::sourceOfAnswer(number, answer);
    QMetaObject::invokeMethod(item(), "runInWorld", Q_ARG(QString, source), Q_ARG(int, QWebEngineScript::MainWorld));
}

// The view's own address is also that of a load on its way or of one that has failed, and its title the address when
// the page has none.
void QuickView::readHistory()
{
    if (!m_item || m_awaitsDocument)
        return;
    QList<WebHistoryItem> items;
    for (const QWebEngineHistoryItem &item : history()->items())
        items.append({item.url(), item.title()});
    const int current = history()->currentItemIndex();
    m_state.url = items.value(current).url;
    m_state.title = items.value(current).title;
    m_state.back = items.mid(0, std::max(current, 0));
    std::ranges::reverse(m_state.back);
    m_state.forward = items.mid(current + 1);
    m_listener.stateChanged();
}

void QuickView::noteProgress(int percent)
{
    m_state.progress = percent / 100.0;
    m_listener.stateChanged();
}

void QuickView::noteLoad(const QWebEngineLoadingInfo &load)
{
    if (load.status() == QWebEngineLoadingInfo::LoadStartedStatus) {
        m_hasEnded = false;
        return;
    }
    if (m_hasEnded)
        return;
    // Qt takes a status such as 404 for a failure, although its page is shown, and can say so before our script does.
    const bool isShown = load.status() == QWebEngineLoadingInfo::LoadSucceededStatus ||
                         load.errorDomain() == QWebEngineLoadingInfo::HttpStatusCodeDomain;
    const QUrl missed = m_awaitsDocument ? load.url() : QUrl();
    // Our script has told nothing in a document of the engine's own.
    if (isShown && m_awaitsDocument)
        arrive();
    endLoad();
    if (isShown)
        m_listener.loadFinished();
    else if (load.status() == QWebEngineLoadingInfo::LoadFailedStatus)
        m_listener.loadFailed(missed, errorOf(load));
    else if (!missed.isEmpty())
        m_listener.loadGaveNothing();
}

void QuickView::noteDownload(const QUrl &url)
{
    m_listener.downloadRefused(url);
}

void QuickView::decide(QWebEngineNavigationRequest *request)
{
    using enum WebNavigation::Target;
    using Request = QWebEngineNavigationRequest;
    const Request::NavigationType type = request->navigationType();
    // A page that reloads or refreshes itself counts as redirected, too.
    const bool isOfLoad = type == Request::TypedNavigation || (type == Request::RedirectNavigation && m_awaitsDocument);
    const WebNavigation navigation{request->url(), request->isMainFrame() ? mainFrame : innerFrame,
        type == Request::LinkClickedNavigation ? m_world.takeLink(request->url()) : WebNavigation::Link::none,
        isOfLoad};
    if (!m_listener.allows(navigation)) {
        request->reject();
        return;
    }
    request->accept();
    if (!request->isMainFrame())
        limitFrames();
    if (request->isMainFrame() && !m_awaitsDocument) {
        // A form that an ordinary page sends would be lost with its process.
        if (m_siteProfile)
            askForLife();
        beginLoad();
    }
}

// The first of the chain is the server's own. Anybody can append others to it.
void QuickView::judgeCertificate(QWebEngineCertificateError error)
{
    if (!m_trustedCertificate.isEmpty() && error.certificateChain().value(0).toDer() == m_trustedCertificate)
        error.acceptCertificate();
    else
        error.rejectCertificate();
}

void QuickView::noteNewWindow(const QUrl &url)
{
    m_listener.allows({url, WebNavigation::Target::newTab, m_world.takeLink(url)});
}

void QuickView::noteDeath()
{
    m_hasEnded = true;
    endLoad();
    if (std::exchange(m_frameCount, 0) > mostFrames)
        m_listener.loadFailed({}, WebError::tooManyFrames);
    else
        m_listener.processDied();
}

// Each frame takes several milliseconds of the main thread, and no other page gets on before those that wait.
void QuickView::limitFrames()
{
    if (m_frameSpan.hasExpired()) {
        m_frameSpan.setRemainingTime(1min);
        m_frameCount = 0;
    }
    const int process = m_item->property("renderProcessPid").toInt();
    if (++m_frameCount > mostFrames && process > 0)
        kill(process, SIGKILL);
}

void QuickView::readConsole(const QString &line)
{
    if (const std::optional<WebMessage> call = m_bridge.read(line))
        m_listener.hostCalled(*call);
    const std::optional<IsolatedWorld::Message> message = m_world.read(line);
    if (!message)
        return;
    m_hangGuard->noteAnswer();
    if (message->kind == IsolatedWorld::Message::Kind::document)
        arrive();
    else if (message->kind == IsolatedWorld::Message::Kind::answer)
        m_listener.scriptAnswered(message->content[u"call"].toInt(), message->content);
}

// The console is all that tells of them: the page's error events never reach our world.
void QuickView::readError(const QString &message, const QString &source, int line)
{
    if (message.startsWith(u"Uncaught (in promise)"))
        m_listener.errorUncaught(m_state.url, 0);
    else if (message.startsWith(u"Uncaught "))
        m_listener.errorUncaught(source.isEmpty() ? m_state.url : QUrl(source), line);
}

void QuickView::offerMenu(QWebEngineContextMenuRequest *request)
{
    using Request = QWebEngineContextMenuRequest;
    request->setAccepted(true);
    QList<WebEdit> possible;
    for (const auto &[flag, edit] : {std::pair(Request::CanCut, WebEdit::cut), {Request::CanCopy, WebEdit::copy},
             {Request::CanPaste, WebEdit::paste}, {Request::CanSelectAll, WebEdit::selectAll}}) {
        if (request->editFlags().testFlag(flag))
            possible.append(edit);
    }
    m_listener.menuWanted(request->position(), possible);
}

void QuickView::offerToolTip(const QString &text)
{
    m_listener.toolTipWanted(text);
}

QWebEngineHistory *QuickView::history() const
{
    return m_item->property("history").value<QWebEngineHistory *>();
}

void QuickView::askForLife()
{
    if (!m_state.url.isEmpty())
        m_hangGuard->ask();
}

void QuickView::beginLoad()
{
    m_awaitsDocument = true;
    if (!std::exchange(m_state.isLoading, true))
        m_state.progress = 0;
    m_listener.stateChanged();
    m_listener.loadStarted();
}

void QuickView::arrive()
{
    m_awaitsDocument = false;
    readHistory();
    m_listener.documentArrived();
}

void QuickView::endLoad()
{
    m_awaitsDocument = false;
    m_state.isLoading = false;
    readHistory();
}
