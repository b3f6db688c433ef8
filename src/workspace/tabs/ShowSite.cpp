#include "workspace/tabs/RightPane.h"

#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/ChatSite.h"

using namespace Qt::StringLiterals;

bool RightPane::hasSite() const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    return chat && !chat->sitePath.isEmpty();
}

/// Of the project on the screen, also before it has a chat.
std::optional<QString> RightPane::siteEntry() const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    return root().isEmpty() ? std::nullopt : Site::entry(root(), chat ? chat->sitePath : QString());
}

/// Without `activate`, a user who is busy with another tab keeps it. Only a tab that has to load loads `page`.
void RightPane::showSite(const QString &site, bool activate, const QString &page)
{
    renewSiteVersion();
    restoreProjectTabs();
    const auto isOfSite = [&](const WebTab *tab) {
        return tab->isProjectPreview() && Paths::isSame(tab->site(), site);
    };

    WebTab *launcher = m_tabs.first(&WebTab::retainsProjectPreview);
    const bool isRetained = launcher && isOfSite(launcher->forwardPage());
    WebTab *preview = isRetained ? launcher->forwardPage() : m_tabs.first(isOfSite);
    if (!preview)
        return replacePreviews(site, activate, page);
    if (!activate)
        return;
    if (isRetained)
        m_tabs.replace(launcher, preview);
    bringUp(preview);
    if (preview->page()->hasNothingToShow())
        preview->page()->loadSite(page);
}

/// The new preview takes the place of the first one, and is the only one afterwards.
void RightPane::replacePreviews(const QString &site, bool activate, const QString &page)
{
    const bool isBusy = browser() && !(tab() && (tab()->isProjectPreview() || tab()->isUntouched()));
    WebTab *preview = makeTab(site, nullptr);
    preview->page()->loadSite(page);
    const QList<WebTab *> former = projectPreviews();
    m_tabs.insert(former.isEmpty() ? m_tabs.all().size() : m_tabs.all().indexOf(former.first()), preview);
    if (activate) {
        bringUp(preview);
    } else if (!isBusy) {
        m_tabs.select(preview);
        appear();
    }
    for (WebTab *each : former)
        m_tabs.remove(each);
}

QList<WebTab *> RightPane::projectPreviews() const
{
    QList<WebTab *> previews = m_tabs.all();
    previews.removeIf([](const WebTab *tab) { return !tab->isProjectPreview(); });
    return previews;
}

/// Opens the pane with the tab that the user has left there, else with the project's site.
void RightPane::reopen()
{
    const bool hasLostPreview = closeStalePreviews();
    const std::optional<QString> entry = siteEntry();
    const bool isIdle = !tab() || tab()->isUntouched();
    if (entry && (isIdle || hasLostPreview))
        return showSite(*entry, true);
    openBrowser();
    if (isIdle && !root().isEmpty())
        m_work.start(previewRecentPage(tab()));
}

/// True when one of them was selected.
bool RightPane::closeStalePreviews()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const QList<WebTab *> previews = projectPreviews();
    if (!chat || previews.isEmpty() || ChatSite::accepts(previews.first()->site(), *chat))
        return false;
    const bool wasSelected = previews.contains(tab());
    for (WebTab *stale : previews)
        closeTab(stale);
    return wasSelected;
}

void RightPane::showResult(bool preview)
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

void RightPane::showLastPreview()
{
    m_changesOpen = false;
    if (restoreProjectTabs())
        show();
    const ThreadInfo chat = *m_core.library.currentChat();
    WebTab *last = m_lastLocalPreview;
    if (m_tabs.contains(last) && ChatSite::accepts(last->site(), chat) && Site::valid(last->pageFile(), root()))
        bringUp(last);
    else if (const std::optional<QString> entry = siteEntry())
        showSite(*entry, true, chat.previewPage);
    else
        showSitePreview();
}

void RightPane::showLastChange()
{
    TabReview *review = openChangesTab()->review();
    const QList<Line> &lines = m_core.library.currentChat()->lines;
    const auto hasSaved = [](const Line &line) { return !line.previousProject && !line.savedFiles.isEmpty(); };
    if (const auto line = std::find_if(lines.rbegin(), lines.rend(), hasSaved); line != lines.rend())
        review->setSelection(line->savedFiles.last());
}

/// Keeps with the chat which page of its site the selected preview shows.
void RightPane::rememberPage()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat || !tab() || !tab()->isProjectPreview())
        return;
    const TabPage *page = tab()->page();
    if (page->isLoading() || page->hasNothingToShow() || !page->site()->showsPage())
        return;
    const QString shown = page->site()->showsEntry() ? QString() : page->site()->pagePath();
    if (shown == chat->previewPage || !ChatSite::accepts(tab()->site(), *chat))
        return;
    ThreadInfo &changed = *m_core.library.changeChat(chat->id);
    ChatSite::remember(tab()->site(), changed);
    changed.previewPage = shown;
    m_core.library.saveSoon();
}
