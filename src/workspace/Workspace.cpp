#include "workspace/Workspace.h"

Workspace::Workspace(const Services &services)
    : m_library(services.keys)
    , m_window(m_library)
    , m_account(m_library, services.backend)
    , m_pause(m_window, m_account)
    , m_project(m_library, m_approvals)
    , m_turn(m_library, m_project, m_approvals, m_computer)
    , m_composer(m_library, m_project, m_turn)
    , m_pane(m_library, m_project)
    , m_chats(m_library, m_window, m_approvals, m_project, m_computer, m_turn, m_composer, m_pane)
{
}
