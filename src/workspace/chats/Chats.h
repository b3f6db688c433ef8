#pragma once

#include "workspace/chats/ShownChats.h"
#include "workspace/core/DraftID.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QTimer>

class AccessMode;
class RightPane;
class SideChats;
class ToolPrompts;
struct Core;

/// The way from one chat to another, and back into the folder of its project.
class Chats : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ShownChats *shown READ shown CONSTANT)
    Q_PROPERTY(bool canGoBack READ canGoBack NOTIFY historyChanged)
    Q_PROPERTY(bool canGoForward READ canGoForward NOTIFY historyChanged)

public:
    Chats(Core &core, ToolPrompts &prompts, AccessMode &mode, SideChats &sideChats, RightPane &pane);

    ShownChats *shown() { return &m_shown; }

    /// Without a chat it goes to a new one of the same project.
    Q_INVOKABLE void select(const QUuid &chat = {}) { select(chat, true); }
    void select(const QUuid &chat, bool remember);
    /// Begins a chat that has no project yet, or in chat mode a general conversation.
    Q_INVOKABLE void startChat();
    Q_INVOKABLE void startChatIn(const QUrl &folder) { open({{}, folder}, true); }
    /// Goes to the chat that is being answered.
    Q_INVOKABLE void showRun();
    Q_INVOKABLE void goBack() { navigate(m_previous, m_next); }
    Q_INVOKABLE void goForward() { navigate(m_next, m_previous); }
    bool canGoBack() const { return !m_previous.isEmpty(); }
    bool canGoForward() const { return !m_next.isEmpty(); }

    /// Keeps the chat at the top of the sidebar, or no longer.
    Q_INVOKABLE void pin(const QUuid &chat);
    /// Asks the user for another name.
    Q_INVOKABLE void startRename(const QUuid &chat);
    /// Without a name it keeps the one it has.
    Q_INVOKABLE void rename(const QUuid &chat, const QString &name);
    /// Asks the user whether the chat shall go.
    Q_INVOKABLE void startDelete(const QUuid &chat);
    /// Goes to a copy of the chat on the screen: up to and including a reply, or up to a message of the user, which
    /// then waits in the composer. Does nothing while a turn runs.
    Q_INVOKABLE void branch(const QUuid &line);
    /// Does nothing while a turn runs.
    Q_INVOKABLE void deleteChat(const QUuid &chat);
    /// Forgets what is known of a chat outside its record: its entries in the history, its tabs and its allowed
    /// commands.
    void forget(const QUuid &chat);

    /// Leaves the context on the screen for another one. It keeps the unsent message, and a running turn goes on unless
    /// it may do everything without asking.
    void open(const DraftID &target, bool remember);
    /// Puts a new chat into the project on the screen and stays there.
    void beginChat();
    /// The id that beginChat() gives to that chat.
    const QUuid &nextChat() const { return m_nextChat; }
    /// Goes to a new chat of the folder and takes the unsent message of another new chat along.
    void moveDraftToEmptyChat(const QUrl &folder);

    /// Lets a new chat do without the project on the screen.
    Q_INVOKABLE void clearDraftProject();
    /// Saves everything before the program starts anew. False when that failed, or when a message in a tab's side chat
    /// is still unsent: it lives only in this run.
    bool saveBeforeRestart();
    /// Ends the program. When the chats can't be saved, it tells so the first time, and ends it the second time.
    Q_INVOKABLE void quit();

    /// The user has chosen the project's folder again.
    void reconnectProject(const QUrl &folder);

    /// The projects whose chats the sidebar doesn't show.
    const QList<QUrl> &collapsedProjects() const { return m_collapsedProjects; }
    void setCollapsedProjects(const QList<QUrl> &folders);
    /// Lets the sidebar show the chats of a project.
    void expandProject(const QUrl &folder);

signals:
    void historyChanged();
    void collapsedProjectsChanged();
    /// Another context is on the screen.
    void opened();

private:
    void showStored();
    void navigate(QList<DraftID> &from, QList<DraftID> &to);
    void showModeOfRun();

    Core &m_core;
    ToolPrompts &m_prompts;
    AccessMode &m_mode;
    SideChats &m_sideChats;
    RightPane &m_pane;
    ShownChats m_shown;
    QUuid m_nextChat = QUuid::createUuid();

    // The newest last.
    QList<DraftID> m_previous;
    QList<DraftID> m_next;
    QList<QUrl> m_collapsedProjects;
    /// Runs for a while after the program has refused to end, because the chats can't be saved.
    QTimer m_refusal{this};
};
