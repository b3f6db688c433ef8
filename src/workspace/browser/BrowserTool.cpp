#include "workspace/browser/BrowserTool.h"

#include "base/inBackground.h"
#include "engine/tabs/WebAddress.h"
#include "engine/tools/PageActions.h"
#include "platform/WebPage.h"
#include "workspace/core/Core.h"
#include "workspace/preview/SitePreview.h"
#include "workspace/tools/TurnTools.h"

#include <QJsonDocument>

using namespace Qt::StringLiterals;

/// The page on which the user has allowed one action.
struct BrowserTool::Allowed
{
    QPointer<WebTab> tab;
    QUrl url;
    /// The action may have needed no card only because of this grant.
    QUuid computerUseID;

    WebPage &page() const { return *tab->page()->web(); }
};

static const QString sharesContent = u"Page content may be shared with the model."_s;
static const QString pageChanged = u"Page changed."_s;

static QString idForModel(const WebTab *tab)
{
    return tab->id().toString(QUuid::WithoutBraces).toUpper();
}

static QString titleForModel(WebTab *tab)
{
    const QString title = tab->page()->web()->title();
    return title.isEmpty() ? u"Untitled"_s : title;
}

BrowserTool::BrowserTool(Core &core, TurnTools &tools, RightPane &pane, SitePreview &site)
    : m_core(core)
    , m_pane(pane)
    , m_site(site)
{
    tools.add(u"browser"_s, std::bind_front(&BrowserTool::browse, this));
}

Task<QJsonObject> BrowserTool::browse(ToolCall call)
{
    static const QHash<QString, Task<QString> (BrowserTool::*)(ToolCall)> steps{
        {u"open"_s, &BrowserTool::open},
        {u"preview"_s, &BrowserTool::preview},
        {u"tabs"_s, &BrowserTool::listTabs},
        {u"switch"_s, &BrowserTool::switchTab},
        {u"close"_s, &BrowserTool::navigate},
        {u"back"_s, &BrowserTool::navigate},
        {u"forward"_s, &BrowserTool::navigate},
        {u"reload"_s, &BrowserTool::navigate},
    };
    const QString action = call.text(u"action");
    if (action == u"screenshot")
        co_return co_await screenshot(call);
    const auto carryOut = PageActions::includes(action) ? &BrowserTool::runInPage : steps.value(action);
    if (!carryOut)
        throw Problem(u"Unsupported browser action."_s);
    co_return NativeTools::textItem(co_await (this->*carryOut)(call));
}

Task<QString> BrowserTool::open(ToolCall call)
{
    const QUrl url = call.url({u"http"_s, u"https"_s});
    co_await call.askToAct(u"Open in a new browser tab"_s, QString::fromLatin1(url.toEncoded()));
    m_pane.openBrowser(url);
    co_return u"Opening. Read the tab after navigation."_s;
}

Task<QString> BrowserTool::preview(ToolCall call)
{
    const QString project = call.folder.adjusted(QUrl::StripTrailingSlash).fileName();
    co_await call.askToAct(u"Open local preview"_s, project);
    m_site.showResult(true);
    co_return u"Preview requested. Read the tab to verify."_s;
}

Task<QString> BrowserTool::listTabs(ToolCall call)
{
    co_await call.askToAct(u"Share browser tab titles with the model"_s, u"Tabs in the browser pane"_s);
    QStringList lines;
    for (WebTab *tab : m_pane.tabs().all()) {
        if (tab->kind() == TabPane::page)
            lines.append(idForModel(tab) + ' ' + titleForModel(tab));
    }
    co_return lines.join('\n');
}

Task<QString> BrowserTool::switchTab(ToolCall call)
{
    const QPointer<WebTab> wanted = m_pane.tabs().first(
        [&](const WebTab *tab) { return tab->kind() == TabPane::page && idForModel(tab) == call.text(u"id"); });
    if (!wanted)
        throw Problem(u"Unknown tab."_s);
    co_await call.askToAct(u"Switch tab"_s, titleForModel(wanted));
    if (!m_pane.tabs().contains(wanted))
        throw Problem(u"Tab closed."_s);
    // In this order, because tabs that are put back when the pane opens bring their own selection.
    m_pane.openBrowser();
    m_pane.select(wanted);
    co_return u"Switched."_s;
}

Task<QString> BrowserTool::navigate(ToolCall call)
{
    const Allowed allowed = co_await askForPage(call, sharesContent);
    const QString action = call.text(u"action");
    if (action == u"close")
        m_pane.closeTab(allowed.tab);
    else if (action == u"reload")
        allowed.page().reload();
    else
        allowed.page().travel(action == u"back" ? -1 : 1);
    co_return u"Navigation requested."_s;
}

Task<QString> BrowserTool::runInPage(ToolCall call)
{
    const Allowed allowed = co_await askForPage(call, sharesContent);
    // QUrl and the page spell some addresses differently, so the script is given the page's own spelling.
    const QJsonValue address = co_await allowed.page().evaluate(u"return location.href;"_s);
    if (!isStillWanted(call, allowed) || QUrl(address.toString()) != allowed.url)
        throw Problem(pageChanged);

    const QJsonObject arguments{{u"a"_s, call.arguments}, {u"expected"_s, address}};
    const QJsonValue result = co_await allowed.page().evaluate(PageActions::script(), arguments);
    if (!isStillWanted(call, allowed))
        throw Problem(u"Tab changed."_s);
    co_return result.toString(u"Action dispatched. Verify with read."_s);
}

Task<QJsonObject> BrowserTool::screenshot(ToolCall call)
{
    const Allowed allowed = co_await askForPage(call, u"Send visible pixels to the model."_s);
    const QImage picture = co_await allowed.page().picture();
    if (!isStillWanted(call, allowed) || allowed.page().url() != allowed.url)
        throw Problem(pageChanged);
    co_return co_await inBackground(&NativeTools::imageItem, picture);
}

Task<BrowserTool::Allowed> BrowserTool::askForPage(ToolCall call, QString consequence)
{
    const QPointer<WebTab> tab = m_pane.tab();
    const QUrl url = settledUrl();
    if (url.isEmpty())
        throw Problem(u"Open a page and wait for navigation to finish."_s);
    const QByteArray request = QJsonDocument(call.arguments).toJson(QJsonDocument::Compact);
    const QStringList detail{WebAddress::brief(url), QString::fromUtf8(request), consequence};
    co_await call.askToAct(u"Browser · "_s + call.text(u"action"), detail.join(u'\n'));
    if (m_pane.tab() != tab || settledUrl() != url)
        throw Problem(pageChanged);
    co_return Allowed{tab, url, m_core.computer.computerUseID()};
}

/// Of the page that the user sees. Empty when there is none, or while it loads.
QUrl BrowserTool::settledUrl() const
{
    WebTab *tab = m_pane.tab();
    const bool isSettled = m_pane.shows(tab) && tab->kind() == TabPane::page && !tab->page()->isLoading();
    return isSettled ? tab->page()->web()->url() : QUrl();
}

bool BrowserTool::isStillWanted(const ToolCall &call, const Allowed &allowed) const
{
    return call.valid() && m_core.computer.computerUseID() == allowed.computerUseID && allowed.tab &&
           m_pane.tab() == allowed.tab;
}
