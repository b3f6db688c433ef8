#pragma once

#include "base/RecordList.h"
#include "workspace/tabs/TabList.h"

class CurrentProject;

/// A tab as the strip names it.
struct TabRow
{
    QUuid id;
    WebTab *tab = nullptr;
    /// As short as tells it from the others.
    QString caption;
    /// The path within the project, or the title.
    QString detail;
    QString kindIcon;

    bool operator==(const TabRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(TabRow, (), (id, tab, caption, detail, kindIcon))

/// The open tabs for the strip and its menu.
class TabRows : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *model READ model CONSTANT)
    /// -1 without a selected tab.
    Q_PROPERTY(int selectedIndex READ selectedIndex NOTIFY updated)

public:
    TabRows(const TabList &tabs, const CurrentProject &project);

    QAbstractItemModel *model() { return &m_rows; }
    const QList<TabRow> &rows() const { return m_rows.records(); }
    int selectedIndex() const { return int(m_tabs.all().indexOf(m_tabs.selected())); }

signals:
    /// The rows and the selection agree again. The model tells of each step on the way.
    void updated();

private:
    void update();
    TabRow rowOf(WebTab *tab) const;

    const TabList &m_tabs;
    const CurrentProject &m_project;
    RecordList<TabRow> m_rows;
};
