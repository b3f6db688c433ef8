/*
 * Converts between moments and what a zone's calendar and clock show, with the offsets and clock
 * changes taken from ICU.
 */
#include "engine/schedule/WallTime.h"

#include "engine/schedule/icuZone.h"

#include <QTimeZone>

#include <unicode/gregocal.h>

WallTime WallTime::at(Date moment, const QByteArray &zone)
{
    const qint64 milliseconds = qRound64(moment.toUnix() * 1000);
    UErrorCode status = U_ZERO_ERROR;
    int32_t standardOffset = 0, summerOffset = 0;
    icuZone(zone)->getOffset(UDate(milliseconds), false, standardOffset, summerOffset, status);
    // The offsets are added first and the sum is read as UTC, so that Qt applies no zone rules of
    // its own.
    const QDateTime shown =
        QDateTime::fromMSecsSinceEpoch(milliseconds + standardOffset + summerOffset, QTimeZone::utc());
    return {shown.date(), shown.time().addMSecs(-shown.time().msec())};
}

Date WallTime::moment(const QByteArray &zone) const
{
    UErrorCode status = U_ZERO_ERROR;
    icu::GregorianCalendar calendar(*icuZone(zone), status);
    calendar.setSkippedWallTimeOption(UCAL_WALLTIME_LAST);
    calendar.setRepeatedWallTimeOption(UCAL_WALLTIME_FIRST);
    // Clears the milliseconds too, which set() would leave at those of the current time.
    calendar.clear();
    // ICU counts months from 0.
    calendar.set(day.year(), day.month() - 1, day.day(), clock.hour(), clock.minute(), clock.second());
    return Date::fromUnix(calendar.getTime(status) / 1000);
}
