#pragma once

#include "engine/schedule/ScheduledTask.h"

/// When a task runs next. For `zone` see WallTime.
namespace NextRun {
/// The first run strictly after `after` at the anchor's time: its minute for an hourly task, its time of day for the
/// others, and for a weekly one its weekday too. Runs that were missed are not made up for. Nothing for `once`.
std::optional<Date> following(ScheduleFrequency frequency, Date anchor, Date after, const QByteArray &zone);

/// Moves the task to its first run after `after`, and keeps its chosen time through a run that the clock change shifts.
/// False, and the task stays as it is, when there is no further run.
[[nodiscard]] bool moveOn(ScheduledTask &task, Date after, const QByteArray &zone);

/// Saturday or Sunday, in every locale.
bool isWeekend(Date moment, const QByteArray &zone);
}
