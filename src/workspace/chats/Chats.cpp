#include "workspace/chats/Chats.h"

#include "workspace/library/LibraryState.h"

Chats::Chats(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
    ComputerUse &computer, Turn &turn, Composer &composer, RightPane &pane)
    : m_library(library)
    , m_window(window)
    , m_approvals(approvals)
    , m_project(project)
    , m_computer(computer)
    , m_turn(turn)
    , m_composer(composer)
    , m_pane(pane)
{
    connect(&library, &LibraryState::opened, this, &Chats::showStored);
}
