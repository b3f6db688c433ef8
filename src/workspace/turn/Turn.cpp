#include "workspace/turn/Turn.h"

#include "workspace/approvals/Approvals.h"
#include "workspace/computer/ComputerUse.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"

Turn::Turn(LibraryState &library, CurrentProject &project, Approvals &approvals, ComputerUse &computer)
    : m_library(library)
    , m_project(project)
    , m_approvals(approvals)
    , m_computer(computer)
{
}

const ThreadInfo *Turn::workingChat() const
{
    return workingID.isNull() ? m_library.currentChat() : m_library.chat(workingID);
}

ThreadInfo *Turn::changeWorkingChat()
{
    return m_library.changeChat(workingID.isNull() ? m_library.content().current : workingID);
}

bool Turn::inBackground() const
{
    const ThreadInfo *current = m_library.currentChat();
    return isRunning() && workingID != (current ? current->id : QUuid());
}

void Turn::stop()
{
    m_computer.revoke();
    m_run = QUuid::createUuid();
    m_status = QString();
    m_approvals.setPending({});
    workingID = {};
    scheduledRun = false;
    runProject.reset();
    m_project.touchFiles();
    m_library.saveSoon();
}
