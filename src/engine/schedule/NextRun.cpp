#include "engine/schedule/NextRun.h"

#include "engine/schedule/WallTime.h"

#include <cmath>

static constexpr int secondsInHour = 3600;

static int secondOfHour(const WallTime &time)
{
    return time.clock.minute() * 60 + time.clock.second();
}

// By the time that passes, not by the clock, so that the hour that autumn repeats has its run too.
static Date followingHour(const WallTime &chosen, Date after, const QByteArray &zone)
{
    const Date second{std::floor(after.seconds)};
    const int ahead = secondOfHour(chosen) - secondOfHour(WallTime::at(second, zone));
    return second + (ahead > 0 ? ahead : ahead + secondsInHour);
}

static bool runsOn(QDate day, ScheduleFrequency frequency, const WallTime &chosen)
{
    if (frequency == ScheduleFrequency::weekly)
        return day.dayOfWeek() == chosen.day.dayOfWeek();
    return frequency != ScheduleFrequency::weekdays || day.dayOfWeek() < Qt::Saturday;
}

std::optional<Date> NextRun::following(ScheduleFrequency frequency, Date anchor, Date after, const QByteArray &zone)
{
    if (frequency == ScheduleFrequency::once)
        return {};
    const WallTime chosen = WallTime::at(anchor, zone);
    if (frequency == ScheduleFrequency::hourly)
        return followingHour(chosen, after, zone);
    // The day comes first and the clock last, so that one day's shift is not carried into the next. Yesterday is among
    // the days, because its run may have been shifted past midnight.
    const QDate today = WallTime::at(after, zone).day;
    for (int days = -1; days <= 7; ++days) {
        const WallTime run{today.addDays(days), chosen.clock};
        if (!runsOn(run.day, frequency, chosen))
            continue;
        if (const Date moment = run.moment(zone); moment > after)
            return moment;
    }
    return {};
}

bool NextRun::moveOn(ScheduledTask &task, Date after, const QByteArray &zone)
{
    const Date anchor = task.anchor.value_or(task.nextRun);
    const std::optional<Date> next = following(task.frequency, anchor, after, zone);
    if (!next)
        return false;
    const WallTime chosen = WallTime::at(anchor, zone), run = WallTime::at(*next, zone);
    const bool isShifted = task.frequency == ScheduleFrequency::hourly ? secondOfHour(run) != secondOfHour(chosen)
                                                                       : run.clock != chosen.clock;
    task.nextRun = *next;
    task.anchor = isShifted ? std::optional(anchor) : std::nullopt;
    return true;
}

bool NextRun::isWeekend(Date moment, const QByteArray &zone)
{
    return WallTime::at(moment, zone).day.dayOfWeek() >= Qt::Saturday;
}
