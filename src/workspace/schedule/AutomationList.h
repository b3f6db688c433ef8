#pragma once

#include "base/RecordList.h"
#include "engine/schedule/ScheduledTask.h"

#include <qqmlintegration.h>

struct Core;

/// A task as the list shows it.
struct AutomationRow
{
    QUuid id;
    QString name;
    /// When it runs next, or why it does not.
    QString nextRun;
    ScheduleFrequency frequency;
    bool paused;
    bool hasResult;
    QString tip;

    bool operator==(const AutomationRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(AutomationRow, (), (id, name, nextRun, frequency, paused, hasResult, tip))

/// The tasks that the automations page lists: the active ones first, each group by its next run.
///
/// It is empty and does no work while the page is hidden, and begins without search and filter each time it is shown.
class AutomationList : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *tasks READ tasks CONSTANT)
    /// Some are stored, even if none is listed.
    Q_PROPERTY(bool hasTasks READ hasTasks NOTIFY hasTasksChanged)
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY filtersChanged)
    Q_PROPERTY(Filter filter READ filter WRITE setFilter NOTIFY filtersChanged)

public:
    enum class Filter { all, active, paused };
    Q_ENUM(Filter)

    explicit AutomationList(Core &core);

    RecordList<AutomationRow> *tasks() { return &m_tasks; }
    bool hasTasks() const { return !m_entries.isEmpty(); }

    /// Looked for in a task's name, its instructions, the name of its folder and its frequency, in any case.
    QString search() const { return m_search; }
    void setSearch(const QString &search) { narrow(search, m_filter); }
    Filter filter() const { return m_filter; }
    void setFilter(Filter filter) { narrow(m_search, filter); }
    Q_INVOKABLE void clearFilters() { narrow({}, Filter::all); }

    /// Also follows a change of the time zone, which nothing announces.
    void readLibrary();

signals:
    void hasTasksChanged();
    void filtersChanged();

private:
    struct Entry
    {
        AutomationRow row;
        QStringList caselessTexts;
    };

    void narrow(const QString &search, Filter filter);
    QList<AutomationRow> matches() const;

    Core &m_core;
    // What the entries were made from.
    QList<ScheduledTask> m_read;
    QByteArray m_zone;
    QList<Entry> m_entries;
    RecordList<AutomationRow> m_tasks;
    QString m_search;
    Filter m_filter = Filter::all;
};
