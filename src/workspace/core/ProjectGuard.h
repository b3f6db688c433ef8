#pragma once

#include <QObject>

class Composer;
class CurrentProject;
class LibraryState;
class Turn;
class TurnEnding;

/// Asked before anything is done in a project: whether its folder is still the one that the user has chosen.
///
/// On false the user knows why, and the caller does nothing more.
class ProjectGuard : public QObject
{
    Q_OBJECT

public:
    ProjectGuard(LibraryState &library, CurrentProject &project, Turn &turn, Composer &composer, TurnEnding &ending);

    /// The project of the running turn.
    bool verifyRunProject();
    /// The project on the screen.
    bool verifyCurrentProject();

    /// True when the folder on the screen can be used now. Whoever is about to use it asks.
    bool resolveSavedProject();
    /// The folder on the screen is not what it was: everything that uses it ends.
    void disconnectProject();

signals:
    /// The folder on the screen can be used again.
    void resolved();
    void disconnected();

private:
    LibraryState &m_library;
    CurrentProject &m_project;
    Turn &m_turn;
    Composer &m_composer;
    TurnEnding &m_ending;
};
