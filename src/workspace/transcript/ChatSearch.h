#pragma once

#include "base/RecordList.h"
#include "base/Scope.h"
#include "workspace/transcript/ChatIndex.h"

#include <qqmlintegration.h>

class Chats;
class ProjectList;
struct Core;

/// The search through all chats. It holds them, folded, only while its sheet is open, and searches in the background.
class ChatSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a ChatMatch. They are those of the former query until the next ones are there.
    Q_PROPERTY(QAbstractItemModel *matches READ matches CONSTANT)
    /// The index of the match that Return opens. -1 without matches.
    Q_PROPERTY(int selection READ selection NOTIFY selected)

public:
    ChatSearch(Core &core, Chats &chats, ProjectList &projects);

    RecordList<ChatMatch> *matches() { return &m_matches; }
    /// Blanks around the text don't count, and without a text all chats match.
    Q_INVOKABLE void find(const QString &text);

    int selection() const { return m_selection; }
    /// Around the ends.
    Q_INVOKABLE void moveSelection(int steps);

    /// Closes the sheet and goes to the match.
    Q_INVOKABLE void open(int index);
    /// Waits for the matches of what has been typed.
    Q_INVOKABLE void openSelection();

signals:
    /// Also for new matches, when the index stays the same.
    void selected();
    /// The chat of a match is on the screen. The line is null unless a message has matched.
    void opened(const QUuid &line);

private:
    struct Session
    {
        QList<ThreadInfo> chats;
        ChatIndex::ProjectNames names;
        std::optional<ChatIndex> index = {};
        QString query = {};
        bool isSearching = false;
        bool opensWhenFound = false;
    };

    void followSheet();
    Task<> makeIndex();
    Task<> search();
    void show(const QList<ChatMatch> &matches);

    Core &m_core;
    Chats &m_chats;
    ProjectList &m_projects;
    /// While the sheet is open.
    std::optional<Session> m_session;
    RecordList<ChatMatch> m_matches;
    int m_selection = -1;
    Scope m_work;
};
