#include "workspace/preview/SitePreview.h"

#include "base/inBackground.h"
#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/ChatSite.h"

using namespace Qt::StringLiterals;

/// What a search has started from. Anything of it may have changed when the folder has been walked.
struct SitePreview::SiteSearch
{
    DraftID context;
    /// A chat that has gone on may have another site by now.
    QUuid lastLine;
    /// What was found without a walk. Empty for nothing.
    QString entry;
    /// The user has asked, and not the end of a turn.
    bool manual = false;
    bool mayShow = false;
    QUuid version = {};
};

static QUuid lastLineOf(const ThreadInfo *chat)
{
    return chat && !chat->lines.isEmpty() ? chat->lines.last().id : QUuid();
}

static QString recentPageToShow(const QString &folder, const QDateTime &since, const QString &entry)
{
    const std::optional<QString> page = Site::recent(folder, since, entry);
    return page ? Site::builtEntry(*page, folder).value_or(*page) : QString();
}

void SitePreview::showSitePreview()
{
    if (!m_core.project.hasFolder())
        emit folderWanted();
    else if (m_pane.isFolderUsable() || m_core.guard.resolveSavedProject())
        findSite(m_core.project.context(), true);
}

void SitePreview::previewAnswer(const QUuid &answeredChat)
{
    const ThreadInfo *chat = m_core.library.chat(answeredChat);
    if (chat && (chat->folder != m_core.project.folder() || m_pane.isFolderUsable()))
        findSite({chat->id, chat->folder}, false);
}

void SitePreview::previewSavedHomepage(const QString &savedFile)
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat || chat->id != m_core.turn.workingID() || m_core.project.needsReconnect())
        return;
    // An open preview follows the change by itself.
    if (!welcomesPreview() || m_pane.tabs().first(&WebTab::isProjectPreview))
        return;
    if (const auto homepage = Site::savedHomepage(savedFile, chat->folder.toLocalFile(), chat->sitePath)) {
        rememberSite(*homepage, chat->id);
        showSite(*homepage, false, m_core.library.currentChat()->previewPage);
    }
}

/// Whether a preview may open by itself.
bool SitePreview::welcomesPreview() const
{
    return !m_pane.isDismissed() && m_dismissedPreviewRun != m_core.turn.run();
}

void SitePreview::findSite(const DraftID &context, bool manual)
{
    const ThreadInfo *chat = m_core.library.chat(context.thread);
    SiteSearch search{
        .context = context,
        .lastLine = lastLineOf(chat),
        .entry = Site::entry(context.project.toLocalFile(), chat ? chat->sitePath : QString()).value_or(QString()),
        .manual = manual,
        .mayShow = context == m_core.project.context() && (manual || welcomesPreview()),
    };
    if (search.mayShow && !search.entry.isEmpty())
        showSite(search.entry, manual);
    search.version = m_siteVersion;
    m_work.start(searchForSite(search));
}

Task<> SitePreview::searchForSite(SiteSearch search)
{
    QString found = search.entry;
    if (!search.manual || found.isEmpty()) {
        const QString folder = search.context.project.toLocalFile();
        const QDateTime since = search.manual ? QDateTime() : m_core.turn.started().toDateTime();
        const QString recent = co_await inBackground(&recentPageToShow, folder, since, search.entry);
        const auto showsRecent = [&](const WebTab *tab) {
            return Paths::isSame(tab->site(), search.entry) && Paths::isSame(tab->pageFile(), recent);
        };
        if (!recent.isEmpty() && !Paths::isSame(recent, search.entry) && !m_pane.tabs().first(showsRecent))
            found = recent;
    }

    const bool isWanted = search.version == m_siteVersion && search.context == m_core.project.context();
    if (found.isEmpty()) {
        if (search.manual && isWanted)
            m_core.window.warn(u"No HTML preview found in this project"_s);
        co_return;
    }
    const ThreadInfo *chat = m_core.library.chat(search.context.thread);
    if (chat && chat->folder == search.context.project && lastLineOf(chat) == search.lastLine)
        rememberSite(found, chat->id);
    if (search.mayShow && isWanted && found != search.entry)
        showSite(found, search.manual);
}

/// A chat without a site in a usual place may have made one elsewhere.
Task<> SitePreview::findMentionedSite()
{
    const QUuid version = m_siteVersion;
    const bool isMentioned = co_await inBackground(&ChatSite::isMentioned, *m_core.library.currentChat());
    if (isMentioned && version == m_siteVersion)
        findSite(m_core.project.context(), true);
}

void SitePreview::rememberSite(const QString &entry, const QUuid &chat)
{
    ChatSite::remember(entry, *m_core.library.changeChat(chat));
    m_core.library.saveSoon();
}

/// Puts the newest page of the folder in the place of a launcher, unless the user gets to it first.
Task<> SitePreview::previewRecentPage(QPointer<WebTab> launcher)
{
    const QUuid version = m_siteVersion;
    const QString found = co_await inBackground(&recentPageToShow, m_core.project.path(), QDateTime(), QString());
    if (found.isEmpty() || version != m_siteVersion || !m_pane.shows(launcher) || !launcher->isUntouched())
        co_return;
    showSite(found, true);
    m_pane.closeTab(launcher);
}
