#pragma once

#include "base/Scope.h"
#include "platform/FileDialogs.h"
#include "workspace/tabs/WebTab.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

#include <functional>
#include <optional>

class Chats;
class ProjectOpening;
class RightPane;
class SitePreview;
struct Core;

/// Lets the user choose a project's folder in the system's dialog. While one is open, a second wish is dropped.
class FolderChoice : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    FolderChoice(Core &core, RightPane &pane, const SitePreview &site, Chats &chats, ProjectOpening &opening);

    /// For a project to open.
    Q_INVOKABLE void openFolder();
    /// The same, and a tab beside the chat then shows this part of it.
    Q_INVOKABLE void openFolderFor(TabPaneEnum::Kind destination);
    /// Lets a tab show the files or the changes, and first asks for the folder if that is missing or can't be used.
    Q_INVOKABLE void showProjectPane(WebTab *tab, TabPaneEnum::Kind destination);
    /// For another folder for the chat on the screen.
    Q_INVOKABLE void moveChat();
    /// For the folder of the project on the screen, which waits to be reconnected.
    Q_INVOKABLE void reconnect() { reconnect({}); }
    /// Goes on with `then` once that folder can be used again where it was.
    void reconnect(const std::function<void()> &then);

    /// Shows the dialog, and nothing else. Empty when the user cancels, or another one is open.
    Task<QUrl> presentProjectFolder(FileQuestion question);

private:
    Task<QUrl> choose(FileQuestion question);
    Task<> chooseProject(std::optional<TabPane::Kind> panelDestination);
    Task<> chooseForChat();
    Task<> chooseAgain(std::function<void()> then);

    Core &m_core;
    RightPane &m_pane;
    Chats &m_chats;
    ProjectOpening &m_opening;
    Scope m_work;
};
