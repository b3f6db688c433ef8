#pragma once

#include "base/RecordList.h"
#include "workspace/projects/SidebarListing.h"

class Chats;
class ProjectList;
struct Core;

/// The list of the sidebar, and what its filter menu does.
class SidebarRows : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a SidebarRow.
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)

public:
    SidebarRows(Core &core, Chats &chats, ProjectList &projects);

    RecordList<SidebarRow> *rows() { return &m_rows; }
    /// -1 when the chat is filtered out or folded away.
    Q_INVOKABLE int rowOf(const QUuid &chat) const;

    Q_INVOKABLE void toggleProject(const QUrl &folder);
    /// Those that are listed. The others come out expanded.
    Q_INVOKABLE void collapseAll();
    Q_INVOKABLE void expandAll();

    /// By their paths. Each has a `folder` and a `title`.
    Q_INVOKABLE QVariantList removedProjects() const;
    /// Lists the project again, and all others with it.
    Q_INVOKABLE void restore(const QUrl &folder);

signals:
    /// Before the rows change. Folding and pinning are worth an animation.
    void aboutToChange(bool foldsOrPins);
    /// After the rows have followed, so a new chat has its row.
    void currentChatChanged();

private:
    QList<QUrl> visibleProjects() const;
    void update();

    Core &m_core;
    Chats &m_chats;
    ProjectList &m_projects;
    /// The rows are made anew only when this differs: not for a switch of chat or a piece of a reply.
    SidebarListing m_listing;
    RecordList<SidebarRow> m_rows;
    QUuid m_currentChat;
};
