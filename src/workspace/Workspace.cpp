#include "workspace/Workspace.h"

Workspace::Workspace(KeyStore &keys)
    : m_library(keys)
    , m_window(m_library)
    , m_project(m_library, m_approvals)
    , m_turn(m_library, m_project, m_approvals, m_computer)
    , m_composer(m_library, m_project, m_turn)
    , m_pane(m_library, m_project)
    , m_chats(m_library, m_window, m_approvals, m_project, m_computer, m_turn, m_composer, m_pane)
{
}
