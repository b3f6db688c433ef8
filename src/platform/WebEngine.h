#pragma once

#include <QImage>
#include <QJsonObject>
#include <QList>
#include <QStringList>
#include <QUrl>

#include <memory>

class QQuickItem;
class WebSite;

// What passes between a WebPage and the library that holds the web engine. The two share no code, so all of it is
// inline or virtual, and nothing is thrown across.

/// Where a page wants to go.
struct WebNavigation
{
    enum class Target { mainFrame, innerFrame, newTab };
    /// The frame of the link that the user pressed or a script of ours clicked. Never one that the page's script
    /// follows.
    enum class Link { none, inMainFrame, inInnerFrame };

    QUrl url;
    Target target = Target::mainFrame;
    Link link = Link::none;
    /// What load() asked for, or where the server redirects a load. Else the page, a reload or the history goes there.
    bool isOfLoad = false;
};

struct WebViewOptions
{
    /// Serves the private scheme, and outlives the view. Such a view gets nothing from the network, and its cookies and
    /// storage go with it.
    WebSite *site = nullptr;
    /// It runs as if it were on the screen, 1280 × 800, but nobody sees or hears it. Needs a QApplication.
    bool isUnseen = false;
    /// It shares no cookies or storage with other views, and its own go with it.
    bool isOffTheRecord = false;
    /// One certificate, in DER, that is accepted although nobody vouches for it. Only off the record, because a profile
    /// remembers what was accepted.
    QByteArray trustedCertificate = {};
    /// It stands among our own views: it has no background, and takes no keys, wheel or drops.
    bool isInline = false;
    /// The page's own script can call these as `host.name(body)`, and gets a promise. Only in the main frame.
    QStringList hostFunctions = {};
};

/// A call of one of the `hostFunctions`.
struct WebMessage
{
    int number = 0;
    QString function;
    QJsonValue body;
};

struct WebHistoryItem
{
    QUrl url;
    /// Empty when the page has none.
    QString title = {};

    bool operator==(const WebHistoryItem &) const = default;
};

struct WebViewState
{
    /// Of the document that is shown, not of one that is on its way.
    QUrl url;
    /// Empty when the page has none.
    QString title;
    bool isLoading = false;
    /// From 0 to 1.
    double progress = 0;
    /// The nearest first.
    QList<WebHistoryItem> back;
    QList<WebHistoryItem> forward;
};

enum class WebError { unknownName, refused, noNetwork, timeOver, certificate, tooManyRedirects, tooManyFrames, other };

enum class WebEdit { cut, copy, paste, selectAll };

/// Hears a view, from the event loop or from inside a call to it.
class WebViewListener
{
public:
    virtual bool allows(const WebNavigation &navigation) = 0;
    virtual void stateChanged() = 0;
    virtual void loadStarted() = 0;
    virtual void documentArrived() = 0;
    /// A load that is stopped or refused neither finishes nor fails.
    virtual void loadFinished() = 0;
    virtual void loadFailed(const QUrl &url, WebError error) = 0;
    /// The server has answered without a document, so the old one stays.
    virtual void loadGaveNothing() = 0;
    virtual void downloadRefused(const QUrl &url) = 0;
    virtual void processDied() = 0;
    /// `answer` has the member "value", or "error" with the script's message.
    virtual void scriptAnswered(int call, const QJsonObject &answer) = 0;
    virtual void hostCalled(const WebMessage &message) = 0;
    /// The page has not caught an error. Line 0 is unknown.
    virtual void errorUncaught(const QUrl &source, int line) = 0;
    virtual void pictureTaken(int call, const QImage &picture) = 0;
    /// Empty when the pointer has left what has one.
    virtual void toolTipWanted(const QString &text) = 0;
    virtual void menuWanted(QPoint position, const QList<WebEdit> &possible) = 0;

protected:
    ~WebViewListener() = default;
};

/// One page of the engine, with its process. Use it through a WebPage.
class WebView
{
public:
    virtual ~WebView() = default;

    /// Null when there is nothing to show in a window.
    virtual QQuickItem *item() const = 0;
    virtual WebViewState state() const = 0;

    virtual void load(const QUrl &url) = 0;
    virtual void loadText(const QString &html, const QUrl &base) = 0;
    virtual void reload(bool pastCache) = 0;
    virtual void stop() = 0;
    /// A place in the history, counted from where the page is or is going.
    virtual int placeAfter(int steps) const = 0;
    virtual void travelTo(int place) = 0;
    /// The user can also change it with Ctrl and the wheel.
    virtual double zoom() const = 0;
    virtual void setZoom(double factor) = 0;
    virtual void edit(WebEdit edit) = 0;
    /// The listener hears the answer under the number `call`, or never.
    virtual void runScript(int call, const QString &body, const QJsonObject &arguments) = 0;
    virtual void takePicture(int call) = 0;
    /// `answer` has the member "value", or "error" with a message.
    virtual void answerMessage(int number, const QJsonObject &answer) = 0;
};

class WebEngine
{
public:
    virtual ~WebEngine() = default;

    /// The listener outlives the view. Throws a Problem when the engine can't be started.
    virtual std::unique_ptr<WebView> makeView(WebViewListener &listener, const WebViewOptions &options) = 0;
};
