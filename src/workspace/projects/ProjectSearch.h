#pragma once

#include "base/RecordList.h"

#include <qqmlintegration.h>
#include <QUrl>

class ProjectList;
class ProjectOpening;
struct Core;

/// A project as the picker lists it.
struct ProjectMatch
{
    QUrl folder;
    QString name;
    /// What tells it from others: its folder's name where that differs, or the parent's where two have one name.
    QString detail;
    bool isCurrent = false;

    bool operator==(const ProjectMatch &) const = default;
};
BOOST_DESCRIBE_STRUCT(ProjectMatch, (), (folder, name, detail, isCurrent))

/// What the project picker lists for a query, and which row Return chooses.
class ProjectSearch : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a ProjectMatch.
    Q_PROPERTY(QAbstractItemModel *results READ results CONSTANT)
    Q_PROPERTY(int highlighted READ highlighted NOTIFY highlightedChanged)

public:
    ProjectSearch(Core &core, ProjectList &list, ProjectOpening &opening);

    QAbstractItemModel *results() { return &m_results; }
    /// A row of the results, or -1 when there are none.
    int highlighted() const;

    /// Looks in names and paths, ignoring case, and highlights the first result. A blank query finds all.
    Q_INVOKABLE void find(const QString &query);
    Q_INVOKABLE void highlight(int row);
    /// Moves the highlight down by so many rows, around the ends.
    Q_INVOKABLE void move(int rows);
    /// Opens the highlighted project, unless it is the one on the screen.
    Q_INVOKABLE void choose();

signals:
    void highlightedChanged();

private:
    void showResults();

    Core &m_core;
    ProjectList &m_list;
    ProjectOpening &m_opening;
    QString m_query;
    /// Not a row, because the list can change while the picker is open.
    QUrl m_selection;
    RecordList<ProjectMatch> m_results;
};
