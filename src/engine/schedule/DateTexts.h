#pragma once

#include "engine/schedule/ScheduledTask.h"

#include <QLocale>

/// Times as the user reads them. Only for the main thread. For `zone` see WallTime.
namespace DateTexts {
/// The locale that the user has chosen for dates, which need not be the one of the language.
QLocale userLocale();

/// "Mar 7, 9:00 AM"
QString dayAndTime(Date moment, const QLocale &locale, const QByteArray &zone);
/// "Mar 7, 2026, 9:00 AM"
QString dateAndTime(Date moment, const QLocale &locale, const QByteArray &zone);
/// "9:00 AM PT", and where the frequency depends on the day "Mar 7, 9:00 AM PT".
QString timeLabel(Date moment, ScheduleFrequency frequency, const QLocale &locale, const QByteArray &zone);

/// The clock counts to twelve, twice a day.
bool hasTwelveHours(const QLocale &locale);
}
