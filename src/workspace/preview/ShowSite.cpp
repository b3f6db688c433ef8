#include "workspace/preview/SitePreview.h"

#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/ChatSite.h"

using namespace Qt::StringLiterals;

bool SitePreview::hasSite() const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    return chat && !chat->sitePath.isEmpty();
}

/// Of the project on the screen, also before it has a chat.
std::optional<QString> SitePreview::siteEntry() const
{
    return ChatSite::entry(m_core.library.currentChat(), m_pane.root());
}

/// Without `activate`, a user who is busy with another tab keeps it. Only a tab that has to load loads `page`.
void SitePreview::showSite(const QString &site, bool activate, const QString &page)
{
    renewSiteVersion();
    m_pane.restoreProjectTabs();
    const auto isOfSite = [&](const WebTab *tab) {
        return tab->isProjectPreview() && Paths::isSame(tab->site(), site);
    };

    WebTab *launcher = m_pane.tabs().first(&WebTab::retainsProjectPreview);
    const bool isRetained = launcher && isOfSite(launcher->forwardPage());
    WebTab *preview = isRetained ? launcher->forwardPage() : m_pane.tabs().first(isOfSite);
    if (!preview)
        return replacePreviews(site, activate, page);
    if (!activate)
        return;
    if (isRetained)
        m_pane.tabs().replace(launcher, preview);
    m_pane.bringUp(preview);
    if (preview->page()->hasNothingToShow())
        preview->page()->loadSite(page);
}

/// The new preview takes the place of the first one, and is the only one afterwards.
void SitePreview::replacePreviews(const QString &site, bool activate, const QString &page)
{
    const bool isBusy =
        m_pane.isShown() && !(m_pane.tab() && (m_pane.tab()->isProjectPreview() || m_pane.tab()->isUntouched()));
    WebTab *preview = m_pane.makeTab(site, nullptr);
    preview->page()->loadSite(page);
    const QList<WebTab *> former = projectPreviews();
    m_pane.tabs().insert(
        former.isEmpty() ? m_pane.tabs().all().size() : m_pane.tabs().all().indexOf(former.first()), preview);
    if (activate) {
        m_pane.bringUp(preview);
    } else if (!isBusy) {
        m_pane.tabs().select(preview);
        m_pane.appear();
    }
    for (WebTab *each : former)
        m_pane.tabs().remove(each);
}

QList<WebTab *> SitePreview::projectPreviews() const
{
    QList<WebTab *> previews = m_pane.tabs().all();
    previews.removeIf([](const WebTab *tab) { return !tab->isProjectPreview(); });
    return previews;
}

/// Opens the pane with the tab that the user has left there, else with the project's site.
void SitePreview::reopen()
{
    const bool hasLostPreview = closeStalePreviews();
    const std::optional<QString> entry = siteEntry();
    const bool isIdle = !m_pane.tab() || m_pane.tab()->isUntouched();
    if (entry && (isIdle || hasLostPreview))
        return showSite(*entry, true);
    m_pane.openBrowser();
    if (isIdle && !m_pane.root().isEmpty())
        m_work.start(previewRecentPage(m_pane.tab()));
}

/// True when one of them was selected.
bool SitePreview::closeStalePreviews()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const QList<WebTab *> previews = projectPreviews();
    if (!chat || previews.isEmpty() || ChatSite::accepts(previews.first()->site(), *chat))
        return false;
    const bool wasSelected = previews.contains(m_pane.tab());
    for (WebTab *stale : previews)
        m_pane.closeTab(stale);
    return wasSelected;
}

void SitePreview::showResult(bool preview)
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const bool isUsable = chat && chat->folder == m_core.project.folder() && m_core.guard.resolveSavedProject() &&
                          m_core.guard.verifyCurrentProject();
    if (!isUsable)
        m_core.window.warn(u"Reconnect the project folder to open it"_s);
    else if (preview)
        showLastPreview();
    else
        showLastChange();
}

void SitePreview::showLastPreview()
{
    m_pane.setChangesOpen(false);
    if (m_pane.restoreProjectTabs())
        m_pane.show();
    const ThreadInfo chat = *m_core.library.currentChat();
    WebTab *last = m_lastLocalPreview;
    if (m_pane.tabs().contains(last) && ChatSite::accepts(last->site(), chat) &&
        Site::valid(last->pageFile(), m_pane.root()))
        m_pane.bringUp(last);
    else if (const std::optional<QString> entry = siteEntry())
        showSite(*entry, true, chat.previewPage);
    else
        showSitePreview();
}

void SitePreview::showLastChange()
{
    TabReview *review = m_pane.openChangesTab()->review();
    const QList<Line> &lines = m_core.library.currentChat()->lines;
    const auto hasSaved = [](const Line &line) { return !line.previousProject && !line.savedFiles.isEmpty(); };
    if (const auto line = std::find_if(lines.rbegin(), lines.rend(), hasSaved); line != lines.rend())
        review->setSelection(line->savedFiles.last());
}

/// Keeps with the chat which page of its site the selected preview shows.
void SitePreview::rememberPage()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat || !m_pane.tab() || !m_pane.tab()->isProjectPreview())
        return;
    const TabPage *page = m_pane.tab()->page();
    if (page->isLoading() || page->hasNothingToShow() || !page->site()->showsPage())
        return;
    const QString shown = page->site()->showsEntry() ? QString() : page->site()->pagePath();
    if (shown == chat->previewPage || !ChatSite::accepts(m_pane.tab()->site(), *chat))
        return;
    ThreadInfo &changed = *m_core.library.changeChat(chat->id);
    ChatSite::remember(m_pane.tab()->site(), changed);
    changed.previewPage = shown;
    m_core.library.saveSoon();
}
