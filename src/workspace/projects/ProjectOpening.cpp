#include "workspace/projects/ProjectOpening.h"

#include "platform/folderAnswers.h"
#include "platform/lookBriefly.h"
#include "platform/Paths.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/git/CloneState.h"
#include "workspace/projects/ProjectList.h"

#include <QDir>

using namespace Qt::StringLiterals;

ProjectOpening::ProjectOpening(Core &core, CloneState &clone, Chats &chats, ProjectList &list)
    : m_core(core)
    , m_chats(chats)
    , m_list(list)
    , m_work(core.window)
{
    connect(&core.turn, &Turn::statusChanged, this, &ProjectOpening::canMoveChatChanged);
    connect(&core.composer, &Composer::pendingImportsChanged, this, &ProjectOpening::canMoveChatChanged);
    connect(&clone, &CloneState::cloned, this, [this](const QUrl &folder) { m_work.start(useClone(folder)); });
}

Task<ProjectOpening::Outcome> ProjectOpening::useProject(QUrl chosen, QString displayName)
{
    const DraftID context = m_core.project.context();
    const bool hasAnswered = co_await folderAnswers(chosen.toLocalFile());
    if (context != m_core.project.context())
        co_return Outcome::abandoned;
    const QUrl folder = checked(chosen, hasAnswered);
    if (folder.isEmpty())
        co_return Outcome::refused;
    m_list.renameProject(folder, displayName);
    enter(folder);
    co_return Outcome::opened;
}

Task<> ProjectOpening::useClone(QUrl folder)
{
    co_await useProject(folder);
}

void ProjectOpening::useKnownProject(const QUrl &folder)
{
    m_work.restart(u"known"_s, useFromHistory(folder));
}

Task<> ProjectOpening::useFromHistory(QUrl known)
{
    const DraftID context = m_core.project.context();
    const bool hasAnswered = co_await folderAnswers(known.toLocalFile());
    if (context != m_core.project.context())
        co_return;
    if (!hasAnswered || !m_core.project.projectAccess(known.toLocalFile()))
        m_chats.open({{}, known}, true);
    else if (const QUrl folder = checked(known, hasAnswered); !folder.isEmpty())
        enter(folder);
}

// The agent may read all of its project, so that is never the home folder or a whole part of the system.
static bool canBeProject(const QString &path)
{
    return path.count(u'/') > 1 && path != Paths::canonical(QDir::homePath()) &&
           lookWithoutFreezing(path, [path] { return QFileInfo(path).isDir(); });
}

QUrl ProjectOpening::checked(const QUrl &chosen, bool hasAnswered)
{
    if (hasAnswered && chosen.isLocalFile()) {
        if (const QString path = Paths::canonical(chosen.toLocalFile()); canBeProject(path))
            return QUrl::fromLocalFile(path);
    }
    m_core.window.setError(u"Choose an existing project folder."_s);
    return {};
}

void ProjectOpening::enter(const QUrl &folder)
{
    m_core.project.rememberFolder(folder.toLocalFile());
    Library &library = m_core.library.changeOutsideChats();
    library.removedProjects.remove(folder);
    library.projectFolders.removeAll(folder);
    library.projectFolders.prepend(folder);
    m_core.library.saveSoon();
    m_chats.moveDraftToEmptyChat(folder);
}
