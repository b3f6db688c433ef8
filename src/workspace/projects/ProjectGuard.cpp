#include "workspace/projects/ProjectGuard.h"

#include "engine/library/ThreadInfo.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"

using namespace Qt::StringLiterals;

ProjectGuard::ProjectGuard(CurrentProject &project, Turn &turn, Chats &chats, TurnEnding &ending)
    : m_project(project)
    , m_turn(turn)
    , m_chats(chats)
    , m_ending(ending)
{
}

bool ProjectGuard::verifyRunProject()
{
    const ThreadInfo *chat = m_turn.workingChat();
    if (!m_turn.runProject || !chat || m_turn.runProject->matches(chat->folder.toLocalFile()))
        return true;
    if (m_turn.inBackground())
        m_ending.fail(u"The project folder changed. Reconnect it before continuing."_s);
    else
        m_chats.disconnectProject();
    return false;
}

bool ProjectGuard::verifyCurrentProject()
{
    if (m_project.needsReconnect() || (m_project.folderCheckPending() && !m_chats.resolveSavedProject()))
        return false;
    const auto permission = m_project.permission();
    if (!permission || permission->matches(m_project.path()))
        return true;
    m_chats.disconnectProject();
    return false;
}
