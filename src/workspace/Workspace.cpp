#include "workspace/Workspace.h"

Workspace::Workspace(const Services &services)
    : m_library(services.keys)
    , m_window(m_library)
    , m_account(m_library, services.backend)
    , m_promptUpdates(m_library, services.prompts)
    , m_tokenUse(services.tokens)
    , m_pause(m_window, m_account)
    , m_project(m_library, m_approvals)
    , m_turn(m_library, m_project, m_approvals, m_computer)
    , m_signOut(services, m_library, m_account, m_turn)
    , m_composer(m_library, m_project, m_turn)
    , m_pane(m_library, m_project)
    , m_chats(m_library, m_window, m_approvals, m_project, m_computer, m_turn, m_composer, m_pane)
    , m_shown(m_library)
    , m_ending(m_window, m_computer, m_turn, m_composer, m_pane)
    , m_guard(m_project, m_turn, m_chats, m_ending)
    , m_routing(m_library, m_approvals, m_project, m_turn, m_guard)
    , m_accessMode(m_library, m_window, m_approvals, m_project, m_turn, m_ending, m_guard, m_routing)
    , m_decisions(m_library, m_window, m_approvals, m_project, m_turn, m_composer, m_guard, m_routing, m_accessMode)
    , m_steps(m_library, m_window, m_approvals, m_project, m_turn, m_pane, m_guard)
    , m_computerOffer(m_window, m_project, m_computer, m_turn)
    , m_turnPreview(m_window, m_turn, m_ending, m_guard, m_routing)
    , m_events(m_project, m_turn, m_pane, m_ending, m_routing, m_turnPreview)
    , m_tools(m_library, m_window, m_project, m_turn, m_guard)
    , m_launch(
          services, m_library, m_window, m_account, m_pause, m_turn, m_ending, m_guard, m_routing, m_events, m_tools)
    , m_requests(m_library, m_window, m_account, m_approvals, m_project, m_turn, m_composer, m_pane, m_chats, m_guard,
          m_shipping, m_launch)
    , m_sending(m_library, m_window, m_account, m_pause, m_approvals, m_project, m_turn, m_composer, m_chats,
          m_shipping, m_requests)
{
    connect(&m_chats, &Chats::accessCarried, &m_accessMode, qOverload<Access>(&AccessMode::change));
    connect(&m_ending, &TurnEnding::ended, &m_account, &AccountState::refreshUsage);
}
