/*
 * Turns the model's arguments into a changed copy of a scheduled task, and writes a task out as
 * text. changed() starts from a new task or from a copy of the one named by id, applies the
 * action, and then makes sure that a task which isn't paused has a run ahead. The list it was
 * given stays as it is, and one `now` serves all the checks of a call.
 */
#include "engine/schedule/TaskRequest.h"

#include "base/IsoTime.h"
#include "base/Problem.h"
#include "engine/schedule/NextRun.h"

#include <QTimeZone>

#include <algorithm>

using namespace Qt::StringLiterals;

static ScheduledTask taskNamed(const QString &id, const QList<ScheduledTask> &tasks)
{
    const auto found = std::ranges::find(tasks, QUuid::fromString(id), &ScheduledTask::id);
    if (found == tasks.end())
        throw Problem(u"List schedules and use an existing id."_s);
    return *found;
}

static ScheduleFrequency frequencyNamed(const QString &name)
{
    for (const ScheduleFrequency frequency : allFrequencies) {
        // Only the table's side is lowered: "daily" is found, but "Daily" is not, nor is a missing
        // name, which arrives empty.
        if (QString::fromUtf8(textOf(frequency)).toLower() == name)
            return frequency;
    }
    throw Problem(u"Choose once, hourly, daily, weekdays or weekly."_s);
}

static Date futureTime(const QString &text, Date now)
{
    const std::optional<Date> time = IsoTime::read(text);
    if (!time || *time <= now)
        throw Problem(u"Specify a future ISO8601 time with seconds and timezone. Now: "_s + IsoTime::write(now));
    return *time;
}

static void takeFields(ScheduledTask &task, const QJsonObject &arguments, bool isNew, Date now)
{
    // A value that is missing or no string keeps the old text. An empty string replaces it and is
    // refused below.
    task.name = arguments[u"name"].toString(task.name);
    task.prompt = arguments[u"prompt"].toString(task.prompt);
    if (isNew || arguments.contains(u"frequency"))
        task.setFrequency(frequencyNamed(arguments[u"frequency"].toString()));
    if (isNew || arguments.contains(u"nextRun"))
        task.setTime(futureTime(arguments[u"nextRun"].toString(), now));
    if (task.name.isEmpty() || task.prompt.isEmpty())
        throw Problem(u"Name and instructions required."_s);
}

// So that the user agrees to the time at which the task will really run.
static void moveToPossibleRun(ScheduledTask &task, Date now)
{
    const QByteArray zone = QTimeZone::systemTimeZoneId();
    const bool isDayOff = task.frequency == ScheduleFrequency::weekdays && NextRun::isWeekend(task.nextRun, zone);
    // Counts from the later of the two, so a weekday task set for a coming Saturday moves on from
    // that Saturday and not from now.
    if ((task.nextRun <= now || isDayOff) && !NextRun::moveOn(task, std::max(task.nextRun, now), zone))
        throw Problem(u"Choose a future time."_s);
}

ScheduledTask TaskRequest::changed(const QJsonObject &arguments, const QList<ScheduledTask> &tasks, Date now)
{
    const QString action = arguments[u"action"].toString();
    const bool isNew = action == u"create";
    ScheduledTask task = isNew ? ScheduledTask() : taskNamed(arguments[u"id"].toString(), tasks);
    if (action == u"delete")
        return task;

    if (isNew || action == u"update")
        takeFields(task, arguments, isNew, now);
    else if (action == u"pause" || action == u"resume")
        task.paused = action == u"pause";
    else
        throw Problem(u"Unknown schedule action."_s);
    // A paused task may keep a time that has passed. Resuming it comes through here and finds the
    // next one.
    if (!task.paused)
        moveToPossibleRun(task, now);
    return task;
}

QString TaskRequest::summary(const ScheduledTask &task, const QString &nextRun)
{
    // One arg() takes all the values, because a chain of them would also replace a "%2" that
    // stands in a name.
    return u"%1 · %2 · %3 · %4\n%5"_s.arg(task.name, QString::fromUtf8(textOf(task.frequency)), nextRun,
        task.paused ? u"Paused"_s : u"Active"_s, task.prompt);
}

QString TaskRequest::entry(const ScheduledTask &task)
{
    return task.id.toString(QUuid::WithoutBraces).toUpper() + u' ' + summary(task, IsoTime::write(task.nextRun));
}
