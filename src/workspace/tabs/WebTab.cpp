/*
 * Keeps which pane a tab shows and decides where Back and Forward lead. While a page is shown,
 * travel() steps through the page's own history in m_page; for other panes it uses m_history. A
 * launcher can also own a whole tab in m_forwardPage, which Forward asks to have back.
 */
#include "workspace/tabs/WebTab.h"

#include "workspace/sidechat/SideChats.h"

using namespace Qt::StringLiterals;

WebTab::WebTab(Core &core, SideChats &sideChats, const QString &site, WebTab *opener, QObject *parent)
    : QObject(parent)
    , m_site(site)
    , m_opener(opener)
    , m_history{{site.isEmpty() ? TabPane::start : TabPane::page}}
    , m_page(core, site)
    , m_sideChat(sideChats.makeSession(*this))
{
    connect(&m_page, &TabPage::historyChanged, this, &WebTab::historyChanged);
    connect(&m_page, &TabPage::aboutToLoad, this, [this] { visit(TabPane::page); });
    connect(&m_page, &TabPage::addressChanged, this, [this] {
        if (kind() != TabPane::start || m_page.address().isEmpty())
            return;
        // Replaces the launcher in place instead of calling visit(), so the launcher is not added
        // to the history as a step of its own.
        m_history.pane = {TabPane::page};
        announcePane();
    });
}

void WebTab::visit(const TabPane &next)
{
    // Showing the same pane again is no step: the pending line and the way forward are kept.
    if (next == pane())
        return;
    m_shownFiles.pendingLine.reset();
    m_history.visit(next);
    // A new step ends the way forward, so the retained page goes too. The pointer is cleared at
    // once because deleteLater() waits for the event loop.
    if (WebTab *dropped = std::exchange(m_forwardPage, nullptr))
        dropped->deleteLater();
    announcePane();
}

void WebTab::travel(bool back)
{
    m_shownFiles.pendingLine.reset();
    if (kind() == TabPane::page) {
        if (back && !m_page.canGoBack())
            emit launcherWanted();
        else
            m_page.travel(back);
    } else if (!back && m_forwardPage) {
        // Tested before m_history, whose forward entry from retainPage() is only a placeholder for
        // this page.
        emit forwardPageWanted();
    } else if (m_history.canTravel(back)) {
        m_history.travel(back);
        announcePane();
    }
}

bool WebTab::canGoBack() const
{
    return kind() == TabPane::page || m_history.canTravel(true);
}

bool WebTab::canGoForward() const
{
    return kind() == TabPane::page ? m_page.canGoForward() : m_history.canTravel(false);
}

bool WebTab::usesPaneHistory() const
{
    return kind() != TabPane::start || canGoForward();
}

void WebTab::restore(const PaneHistory &history)
{
    m_history = history;
    announcePane();
}

void WebTab::retainPage(WebTab *page)
{
    // As a child of this launcher, the page is deleted with it if Forward never brings it back.
    page->setParent(this);
    m_forwardPage = page;
    m_history.forwardStack = {{TabPane::page}};
    m_search = page->search();
    emit historyChanged();
}

bool WebTab::isUntouched() const
{
    return kind() == TabPane::start && !belongsToChat() && m_page.isBlank();
}

bool WebTab::belongsToChat() const
{
    if (kind() == TabPane::start)
        return !search().isEmpty() || canGoForward();
    // A page goes with the chat only when it previews a site; the other panes that reach this line
    // always do.
    return kind() != TabPane::page || !m_site.isEmpty();
}

QString WebTab::reloadTitle() const
{
    switch (kind()) {
    case TabPane::directory:
    case TabPane::files:
        return u"Refresh files"_s;
    case TabPane::document:
        return u"Reload file"_s;
    case TabPane::changes:
        return u"Refresh changes"_s;
    case TabPane::page:
        return u"Reload page"_s;
    case TabPane::start:
    case TabPane::sideChat:
        break;
    }
    return {};
}

void WebTab::reloadContent()
{
    if (kind() == TabPane::page)
        m_page.reloadPage();
    else if (needsProject())
        emit refreshRequested();
}

void WebTab::announcePane()
{
    // canGoBack and usesPaneHistory depend on the kind but notify through historyChanged, so a new
    // pane needs both signals.
    emit paneChanged();
    emit historyChanged();
}
