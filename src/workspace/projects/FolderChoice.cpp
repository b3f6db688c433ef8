#include "workspace/projects/FolderChoice.h"

#include "platform/Paths.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/preview/SitePreview.h"
#include "workspace/projects/ProjectOpening.h"

#include <QDir>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

FolderChoice::FolderChoice(Core &core, RightPane &pane, const SitePreview &site, Chats &chats, ProjectOpening &opening)
    : m_core(core)
    , m_pane(pane)
    , m_chats(chats)
    , m_opening(opening)
    , m_work(core.window)
{
    connect(&site, &SitePreview::folderWanted, this, &FolderChoice::openFolder);
}

void FolderChoice::openFolder()
{
    m_work.start(chooseProject(std::nullopt));
}

void FolderChoice::openFolderFor(TabPane::Kind destination)
{
    m_work.start(chooseProject(destination));
}

void FolderChoice::showProjectPane(WebTab *tab, TabPane::Kind destination)
{
    const auto show = [this, tab = QPointer(tab), destination] {
        if (!m_pane.tabs().contains(tab))
            return;
        m_pane.openBrowser();
        m_pane.select(tab);
        tab->visit(destination);
    };
    if (!m_core.project.hasFolder())
        openFolderFor(destination);
    else if (m_core.guard.resolveSavedProject())
        show();
    else
        reconnect(show);
}

void FolderChoice::moveChat()
{
    m_work.start(chooseForChat());
}

void FolderChoice::reconnect(const std::function<void()> &then)
{
    m_work.start(chooseAgain(then));
}

Task<QUrl> FolderChoice::presentProjectFolder(FileQuestion question)
{
    if (m_core.project.picking())
        co_return QUrl();
    m_core.project.setPicking(true);
    const auto end = qScopeGuard([this] { m_core.project.setPicking(false); });
    co_return QUrl::fromLocalFile(co_await m_core.services.dialogs.askForFolder(question));
}

// The user goes on writing afterwards, whatever was chosen.
Task<QUrl> FolderChoice::choose(FileQuestion question)
{
    const QUrl folder = co_await presentProjectFolder(question);
    if (!m_core.project.picking())
        m_core.composer.requestFocus();
    co_return folder;
}

Task<> FolderChoice::chooseProject(std::optional<TabPane::Kind> panelDestination)
{
    const FileQuestion question{
        .message = u"Select a trusted project. Brindlark can read its files and will ask before running commands."_s,
        .button = u"Open folder"_s,
        .start = m_core.project.path(),
    };
    const QUrl folder = co_await choose(question);
    if (folder.isEmpty())
        co_return;
    if (m_core.project.needsReconnect() && m_core.project.isAt(folder.toLocalFile())) {
        m_chats.reconnectProject(folder);
        co_return;
    }
    const ProjectOpening::Outcome outcome = co_await m_opening.useProject(folder);
    if (outcome == ProjectOpening::Outcome::opened && panelDestination)
        m_pane.showInLauncher(*panelDestination);
}

Task<> FolderChoice::chooseForChat()
{
    const DraftID context = m_core.project.context();
    const FileQuestion question{
        .message = u"Choose a trusted folder for this chat. Chat history stays here. Files won’t move."_s,
        .button = u"Use folder"_s,
        .start = context.project.isEmpty() ? QString() : QFileInfo(m_core.project.path()).path(),
    };
    const QUrl folder = co_await choose(question);
    if (!folder.isEmpty() && context == m_core.project.context())
        co_await m_opening.changeChatFolder(folder);
}

Task<> FolderChoice::chooseAgain(std::function<void()> then)
{
    const DraftID context = m_core.project.context();
    const QString name = context.project.isEmpty() ? u"project"_s : QDir(m_core.project.path()).dirName();
    const QString verb = m_core.project.firstFolderSelection() ? u"Connect"_s : u"Reconnect"_s;
    const FileQuestion question{
        .message = u"Allow Brindlark to access “%1”."_s.arg(name),
        .button = then ? u"Open and continue"_s : verb,
        .start = m_core.project.path(),
    };
    const QUrl folder = co_await choose(question);
    if (folder.isEmpty() || context != m_core.project.context())
        co_return;
    // A link in its place says that the project has moved. The user sees where to before anything is done there.
    if (folder == context.project && Paths::canonical(folder.toLocalFile()) != folder.toLocalFile()) {
        co_await m_opening.changeChatFolder(folder);
        if (!m_core.project.needsReconnect())
            m_core.window.notify(u"Connected to "_s + Paths::abbreviated(m_core.project.path()));
        co_return;
    }
    m_chats.reconnectProject(folder);
    if (then && !m_core.project.needsReconnect())
        then();
}
