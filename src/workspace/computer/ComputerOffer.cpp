#include "workspace/computer/ComputerOffer.h"

#include "workspace/core/Core.h"

ComputerOffer::ComputerOffer(Core &core) : m_core(core) {}

QUuid ComputerOffer::computerUseContext() const
{
    const bool isOffered = m_core.window.mode() == WindowState::Mode::code && !m_core.window.showingAutomations() &&
                           !m_core.project.folder().isEmpty() && !m_core.turn.inBackground() &&
                           !m_core.turn.scheduledRun();
    return isOffered ? m_core.turn.run() : QUuid();
}

void ComputerOffer::enableComputerUse(const QUuid &context)
{
    if (!context.isNull() && context == computerUseContext())
        m_core.computer.computerUseID = QUuid::createUuid();
}
