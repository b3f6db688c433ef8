#include "workspace/computer/Computer.h"

#include "workspace/core/Core.h"

Computer::Computer(Core &core, TurnTools &tools) : m_core(core), m_tool(core, tools, m_permissions)
{
    connect(&m_sharing, &WindowSharing::sessionChanged, this, &Computer::sessionChanged);
    connect(&core.computer, &ComputerUse::changed, this, &Computer::offersChanged);
    connect(&core.turn, &Turn::inBackgroundChanged, this, &Computer::offersChanged);
    connect(&core.project, &CurrentProject::folderChanged, this, &Computer::offersChanged);
    connect(&core.window, &WindowState::modeChanged, this, &Computer::offersChanged);
    connect(&core.window, &WindowState::showingAutomationsChanged, this, &Computer::offersChanged);
}

bool Computer::isEnabled() const
{
    return !m_core.computer.computerUseID().isNull();
}

bool Computer::canEnable() const
{
    return !m_core.computerUseContext().isNull();
}

bool Computer::canShareWindow() const
{
    return !m_core.turn.isRunning() && !m_core.computer.isWindowShared() && !isEnabled() &&
           !m_core.project.folder().isEmpty();
}

void Computer::askToEnable()
{
    m_computerContext = m_core.computerUseContext();
    emit offersChanged();
}

void Computer::enableComputerUse()
{
    if (isConfirming() && m_computerContext == m_core.computerUseContext())
        m_core.computer.enable();
}

void Computer::closeQuestion()
{
    m_computerContext = {};
    emit offersChanged();
}

void Computer::revokeComputer()
{
    m_core.computer.revoke();
}
