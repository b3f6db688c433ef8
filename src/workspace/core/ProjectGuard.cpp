#include "workspace/core/ProjectGuard.h"

#include "platform/lookBriefly.h"
#include "workspace/core/Composer.h"
#include "workspace/core/CurrentProject.h"
#include "workspace/core/LibraryState.h"
#include "workspace/core/Turn.h"
#include "workspace/core/TurnEnding.h"

using namespace Qt::StringLiterals;

// Why the folder is not the one that was chosen.
static QString reasonAt(const QString &path)
{
    return isSilent(path) ? QString(silentProject) : u"The project folder changed. Reconnect it before continuing."_s;
}

ProjectGuard::ProjectGuard(
    LibraryState &library, CurrentProject &project, Turn &turn, Composer &composer, TurnEnding &ending)
    : m_library(library)
    , m_project(project)
    , m_turn(turn)
    , m_composer(composer)
    , m_ending(ending)
{
}

bool ProjectGuard::verifyRunProject()
{
    const ThreadInfo *chat = m_turn.workingChat();
    if (!m_turn.runProject() || !chat || m_turn.runProject()->matches(chat->folder.toLocalFile()))
        return true;
    if (m_turn.inBackground())
        m_ending.fail(reasonAt(chat->folder.toLocalFile()));
    else
        disconnectProject();
    return false;
}

bool ProjectGuard::verifyCurrentProject()
{
    if (m_project.needsReconnect() || (m_project.folderCheckPending() && !resolveSavedProject()))
        return false;
    const auto permission = m_project.permission();
    if (!permission || permission->matches(m_project.path()))
        return true;
    disconnectProject();
    return false;
}

bool ProjectGuard::resolveSavedProject()
{
    const bool isReady = !m_project.needsReconnect() && !m_project.folderCheckPending();
    if (isReady || m_turn.isRunning() || m_project.folder().isEmpty())
        return isReady;
    if (!m_project.resolve())
        return false;
    m_composer.keepDraft();
    m_library.saveSoon();
    m_project.touchFiles();
    emit resolved();
    return true;
}

void ProjectGuard::disconnectProject()
{
    m_project.disconnect();
    m_composer.keepDraft();
    // That is another chat's, in which the sentence would stand else.
    if (m_turn.inBackground())
        m_turn.stop();
    m_ending.fail(reasonAt(m_project.path()));
    emit disconnected();
}
