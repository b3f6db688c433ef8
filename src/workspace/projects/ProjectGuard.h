#pragma once

class Chats;
class CurrentProject;
class Turn;
class TurnEnding;

/// Asked before anything is done in a project: whether its folder is still the one that the user has chosen.
///
/// On false the user knows why, and the caller does nothing more.
class ProjectGuard
{
public:
    ProjectGuard(CurrentProject &project, Turn &turn, Chats &chats, TurnEnding &ending);

    /// The project of the running turn.
    bool verifyRunProject();
    /// The project on the screen.
    bool verifyCurrentProject();

private:
    CurrentProject &m_project;
    Turn &m_turn;
    Chats &m_chats;
    TurnEnding &m_ending;
};
