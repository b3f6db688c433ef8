#pragma once

#include "base/Scope.h"
#include "platform/FileDialogs.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

#include <functional>

class Chats;
class ProjectOpening;
struct Core;

/// Lets the user choose a project's folder in the system's dialog. While one is open, a second wish is dropped.
class FolderChoice : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    FolderChoice(Core &core, Chats &chats, ProjectOpening &opening);

    /// For a project to open.
    Q_INVOKABLE void openFolder();
    /// For another folder for the chat on the screen.
    Q_INVOKABLE void moveChat();
    /// For the folder of the project on the screen, which waits to be reconnected.
    Q_INVOKABLE void reconnect() { reconnect({}); }
    /// Goes on with `then` once that folder can be used again.
    void reconnect(const std::function<void()> &then);

    /// Shows the dialog, and nothing else. Empty when the user cancels, or another one is open.
    Task<QUrl> presentProjectFolder(FileQuestion question);

private:
    Task<QUrl> choose(FileQuestion question);
    Task<> chooseProject();
    Task<> chooseForChat();
    Task<> chooseAgain(std::function<void()> then);

    Core &m_core;
    Chats &m_chats;
    ProjectOpening &m_opening;
    Scope m_work;
};
