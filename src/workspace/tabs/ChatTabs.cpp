#include "workspace/tabs/RightPane.h"

#include "engine/site/Site.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/ChatSite.h"

/// Each may hold web pages, and each of those costs a process.
static constexpr qsizetype mostRecentContexts = 4;

void RightPane::keepTabsWithChats()
{
    connect(&m_core.guard, &ProjectGuard::resolved, this, &RightPane::restoreTabs);
    connect(&m_core.guard, &ProjectGuard::disconnected, this, [this] {
        detachChatTabs();
        forgetSavedTabs([this](const DraftID &context) { return context == m_core.project.context(); });
    });
    // A folder on a network becomes usable by itself. Queued, because a change of chat changes the access halfway.
    connect(
        &m_core.project, &CurrentProject::accessChanged, this,
        [this] {
            if (m_isRestoreDue)
                restoreTabs();
        },
        Qt::QueuedConnection);
    connect(&m_core.library, &LibraryState::opened, this, [this] {
        m_hiddenPanes.clear();
        for (const ThreadInfo &chat : m_core.library.content().threads) {
            if (chat.projectTabs && chat.projectTabs->hidden)
                m_hiddenPanes.insert(chat.id);
        }
    });
    m_core.library.addWhenSaving([this](Library &copy) {
        const ThreadInfo *chat = m_core.library.currentChat();
        if (!chat)
            return;
        // Changing the copy costs a look at every chat, so it is left alone where that is possible.
        if (const auto captured = projectTabs(*chat); captured != chat->projectTabs)
            copy.threads[chat - m_core.library.content().threads.constData()].projectTabs = captured;
    });
}

// The library in memory holds a chat's tabs only while they are out of the pane, which then says nothing about them.
std::optional<ProjectTabs> RightPane::projectTabs(const ThreadInfo &chat) const
{
    if (chat.projectTabs || m_isRestoreDue || chat.folder != m_core.project.folder())
        return chat.projectTabs;
    QList<OpenTab> open;
    for (const WebTab *each : m_tabs.all())
        open.append({each->history(), each == tab(), each->isProjectPreview()});
    return ProjectTabs::capture(open, chat.folder.toLocalFile(), m_hiddenPanes.contains(chat.id));
}

void RightPane::storeProjectTabs(const std::optional<ProjectTabs> &tabs)
{
    if (const ThreadInfo *chat = m_core.library.currentChat(); chat && chat->projectTabs != tabs)
        m_core.library.changeChat(chat->id)->projectTabs = tabs;
}

void RightPane::detachChatTabs()
{
    emit chatTabsMoving();
    m_changesOpen = false;
    if (const ThreadInfo *chat = m_core.library.currentChat())
        storeProjectTabs(projectTabs(*chat));

    SavedTabs saved{m_core.project.context(), isShown(), !m_isRestoreDue, {}, tab()};
    m_isRestoreDue = true;
    QList<WebTab *> leaving;
    for (WebTab *each : m_tabs.all()) {
        if (!each->belongsToChat())
            continue;
        saved.pages.append({m_tabs.all().indexOf(each), each});
        leaving.append(each);
    }
    if (leaving.isEmpty())
        return;

    m_tabs.take(leaving);
    forgetSavedTabs([&](const DraftID &context) { return context == saved.context; });
    m_recentTabs.append(saved);
    if (m_recentTabs.size() > mostRecentContexts)
        forgetSavedTabs([oldest = m_recentTabs.first().context](const DraftID &context) { return context == oldest; });
    if (m_tabs.all().isEmpty())
        hide();
}

void RightPane::restoreTabs()
{
    emit chatTabsMoving();
    m_isRestoreDue = !isFolderUsable();
    if (m_isRestoreDue)
        return;
    const bool mayShow = !m_hiddenPanes.contains(m_core.library.content().current);
    if (!mayShow)
        hide();
    const auto saved = std::ranges::find(m_recentTabs, m_core.project.context(), &SavedTabs::context);
    const bool isRestored =
        saved != m_recentTabs.end() && restoreSavedTabs(m_recentTabs.takeAt(saved - m_recentTabs.begin()), mayShow);
    if (isRestored || !mayShow)
        return;
    if (restoreProjectTabs())
        appear();
    else
        emit nothingRestored();
}

/// False when nothing is left of them, or the preview that was selected has to be made anew.
bool RightPane::restoreSavedTabs(SavedTabs saved, bool mayShow)
{
    const bool hasLostSite = dropStalePreviews(saved);
    if (saved.pages.isEmpty())
        return false;
    for (const auto &[offset, returning] : saved.pages)
        m_tabs.insert(offset, returning);
    if (saved.isComplete)
        storeProjectTabs(std::nullopt);
    else if (mayShow)
        restoreProjectTabs();
    const bool keepsSelection = m_tabs.contains(saved.selected);
    m_tabs.select(keepsSelection ? saved.selected.get() : saved.pages.first().tab);
    if (saved.visible && mayShow)
        appear();

    if (hasLostSite && keepsSelection && isShown())
        emit previewLost();
    return !hasLostSite || keepsSelection;
}

/// Lets go of previews whose files have gone or were built meanwhile. True when the project's own was among them.
bool RightPane::dropStalePreviews(SavedTabs &saved) const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const auto isStale = [&](const WebTab *tab) {
        if (tab->isFilePreview())
            return !Site::valid(tab->pageFile(), root());
        const QString site = tab->site();
        return tab->isProjectPreview() && (!Site::valid(site, root()) || Site::builtEntry(site, root()) ||
                                              (chat && !ChatSite::matchesEntry(site, *chat)));
    };
    bool hasLostSite = false;
    for (const SavedTabs::Page &page : std::exchange(saved.pages, {})) {
        if (!isStale(page.tab)) {
            saved.pages.append(page);
            continue;
        }
        hasLostSite |= page.tab->isProjectPreview();
        TabList::discard(page.tab);
    }
    return hasLostSite;
}

/// Makes tabs of what is stored with the chat, and selects one. False when there is nothing to show.
bool RightPane::restoreProjectTabs()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat || !chat->projectTabs || !isFolderUsable())
        return false;
    const ProjectTabs stored = *chat->projectTabs;
    const QString folder = chat->folder.toLocalFile();
    storeProjectTabs(std::nullopt);

    QList<WebTab *> restored;
    WebTab *selected = nullptr;
    for (const ProjectTabs::Entry &entry : stored.local) {
        const std::optional<PaneHistory> history = entry.restore(folder);
        if (!history)
            continue;
        restored.append(makeTab({}, nullptr));
        restored.last()->restore(*history);
        if (entry.selected)
            selected = restored.last();
    }
    // Each time anew, because a change moves the chat, and who hears of a new tab may make one.
    const auto entry = stored.previewSlot ? ChatSite::entry(m_core.library.currentChat(), root()) : std::nullopt;
    if (entry) {
        WebTab *preview = makeTab(*entry, nullptr);
        preview->page()->loadSite(m_core.library.currentChat()->previewPage);
        restored.insert(std::clamp<qsizetype>(*stored.previewSlot, 0, restored.size()), preview);
        selected = selected ? selected : preview;
    }
    if (restored.isEmpty())
        return false;
    for (WebTab *each : restored)
        m_tabs.append(each);
    m_tabs.select(selected ? selected : restored.first());
    return true;
}

void RightPane::forgetChat(const QUuid &chat)
{
    m_hiddenPanes.remove(chat);
    forgetSavedTabs([&](const DraftID &context) { return context.thread == chat; });
}

void RightPane::forgetSavedTabs(const std::function<bool(const DraftID &)> &isMeant)
{
    for (const SavedTabs &saved : std::exchange(m_recentTabs, {})) {
        if (!isMeant(saved.context)) {
            m_recentTabs.append(saved);
            continue;
        }
        for (const SavedTabs::Page &page : saved.pages)
            TabList::discard(page.tab);
    }
}
