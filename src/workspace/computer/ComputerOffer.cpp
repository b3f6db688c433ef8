#include "workspace/computer/ComputerOffer.h"

#include "workspace/computer/ComputerUse.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

ComputerOffer::ComputerOffer(
    const WindowState &window, const CurrentProject &project, ComputerUse &computer, const Turn &turn)
    : m_window(window)
    , m_project(project)
    , m_computer(computer)
    , m_turn(turn)
{
}

QUuid ComputerOffer::computerUseContext() const
{
    const bool isOffered = m_window.mode() == WindowState::code && !m_window.showingAutomations() &&
                           !m_project.folder().isEmpty() && !m_turn.inBackground() && !m_turn.scheduledRun;
    return isOffered ? m_turn.run() : QUuid();
}

void ComputerOffer::enableComputerUse(const QUuid &context)
{
    if (!context.isNull() && context == computerUseContext())
        m_computer.computerUseID = QUuid::createUuid();
}
