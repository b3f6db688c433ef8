#pragma once

#include "workspace/library/DraftID.h"

#include <QObject>
#include <qqmlintegration.h>

class Approvals;
class Composer;
class ComputerUse;
class CurrentProject;
class LibraryState;
class RightPane;
class Turn;
class WindowState;

/// The way from one chat to another.
class Chats : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    Chats(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
        ComputerUse &computer, Turn &turn, Composer &composer, RightPane &pane);

signals:
    void historyChanged();

private:
    void showStored();

    LibraryState &m_library;
    WindowState &m_window;
    Approvals &m_approvals;
    CurrentProject &m_project;
    ComputerUse &m_computer;
    Turn &m_turn;
    Composer &m_composer;
    RightPane &m_pane;

    // The newest last.
    QList<DraftID> m_previous;
    QList<DraftID> m_next;
};
