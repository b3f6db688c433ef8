#include "workspace/core/Core.h"

QUuid Core::computerUseContext() const
{
    const bool isOffered = window.mode() == WindowState::Mode::code && !window.showingAutomations() &&
                           !project.folder().isEmpty() && !turn.inBackground() && !turn.scheduledRun() &&
                           !computer.isWindowShared();
    return isOffered ? turn.run() : QUuid();
}
