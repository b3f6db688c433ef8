#include "workspace/schedule/AutomationList.h"

#include "engine/schedule/DateTexts.h"
#include "engine/schedule/WallTime.h"
#include "workspace/core/Core.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;

AutomationList::AutomationList(Core &core) : m_core(core)
{
    connect(&core.library, &LibraryState::changed, this, &AutomationList::readLibrary);
    connect(&core.window, &WindowState::showingAutomationsChanged, this, [this] {
        readLibrary();
        clearFilters();
    });
}

// The locale knows which letters belong together, and folding makes one of a letter's several small forms.
static QString caseless(const QString &text)
{
    return QLocale().toLower(text).toCaseFolded();
}

static QString nextRunOf(const ScheduledTask &task, const QLocale &locale, const QByteArray &zone)
{
    if (task.paused)
        return task.status.isEmpty() ? u"Paused"_s : task.status;
    // Something keeps a due task from running.
    if (!task.status.isEmpty() && task.nextRun < Date::now())
        return task.status;
    const bool isThisYear = WallTime::at(task.nextRun, zone).day.year() == WallTime::at(Date::now(), zone).day.year();
    return isThisYear ? DateTexts::dayAndTime(task.nextRun, locale, zone)
                      : DateTexts::dateAndTime(task.nextRun, locale, zone);
}

static AutomationRow rowOf(const ScheduledTask &task, const QLocale &locale, const QByteArray &zone)
{
    QStringList tip{task.folder.toLocalFile(), task.status};
    tip.removeAll(QString());
    return {
        .id = task.id,
        .name = task.name,
        .nextRun = nextRunOf(task, locale, zone),
        .frequency = task.frequency,
        .paused = task.paused,
        .hasResult = !task.resultID.isNull(),
        .tip = tip.join(u'\n'),
    };
}

void AutomationList::readLibrary()
{
    QList<ScheduledTask> tasks;
    if (m_core.window.showingAutomations())
        tasks = m_core.library.content().scheduled;
    const QByteArray zone = QTimeZone::systemTimeZoneId();
    const bool isSameZone = std::exchange(m_zone, zone) == zone;
    if (std::exchange(m_read, tasks) == tasks && isSameZone)
        return;
    std::ranges::stable_sort(tasks, {}, [](const ScheduledTask &task) { return std::pair(task.paused, task.nextRun); });
    const QLocale locale = DateTexts::userLocale();
    m_entries.clear();
    for (const ScheduledTask &task : std::as_const(tasks)) {
        const QString folder = task.folder.adjusted(QUrl::StripTrailingSlash).fileName();
        m_entries.append({rowOf(task, locale, zone),
            {caseless(task.name), caseless(task.prompt), caseless(folder), caseless(textOf(task.frequency))}});
    }
    m_tasks.rearrange(matches());
    emit hasTasksChanged();
}

void AutomationList::narrow(const QString &search, Filter filter)
{
    if (search == m_search && filter == m_filter)
        return;
    m_search = search;
    m_filter = filter;
    m_tasks.overwrite(matches());
    emit filtersChanged();
}

QList<AutomationRow> AutomationList::matches() const
{
    const QString query = caseless(m_search.trimmed());
    const auto hasQuery = [&](const QString &text) { return query.isEmpty() || text.contains(query); };
    QList<AutomationRow> rows;
    for (const Entry &entry : m_entries) {
        const bool passes = m_filter == Filter::all || entry.row.paused == (m_filter == Filter::paused);
        if (passes && std::ranges::any_of(entry.caselessTexts, hasQuery))
            rows.append(entry.row);
    }
    return rows;
}
