#pragma once

#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

class Chats;
class CloneState;
class ProjectList;
struct Core;

/// Makes a folder the project on the screen, for a new chat or for the one that is open.
///
/// Only a folder on a network makes these wait, for two seconds at most.
class ProjectOpening : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canMoveChat READ canMoveChat NOTIFY canMoveChatChanged)

public:
    enum class Outcome {
        opened,
        /// The folder can't be a project. The window's error says so.
        refused,
        /// The user went elsewhere before the folder answered.
        abandoned,
    };

    ProjectOpening(Core &core, CloneState &clone, Chats &chats, ProjectList &list);

    /// Goes to a new chat of a folder that the user has just chosen. Without a name it keeps the one it has.
    Task<Outcome> useProject(QUrl chosen, QString displayName = {});
    /// The same for a project of the list. If that can't be used as it is, it waits to be reconnected there.
    void useKnownProject(const QUrl &folder);

    /// Moves the chat on the screen. It keeps its lines, name and draft, and leaves behind what belongs to its folder,
    /// unless the folder itself has moved and a link leads there.
    Task<> changeChatFolder(QUrl chosen);
    /// Not while a turn runs or attachments are being read.
    bool canMoveChat() const;

signals:
    void canMoveChatChanged();

private:
    Task<> useClone(QUrl folder);
    Task<> useFromHistory(QUrl known);
    /// Empty when it is refused.
    QUrl checked(const QUrl &chosen, bool hasAnswered);
    void enter(const QUrl &folder);

    Core &m_core;
    Chats &m_chats;
    ProjectList &m_list;
    Scope m_work;
};
