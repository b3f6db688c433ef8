#pragma once

#include "base/Date.h"

/// What the calendar and the clock of a time zone show, to the second.
///
/// A zone is an IANA name. Callers take it from `QTimeZone::systemTimeZoneId()` at each use, because ICU would keep its
/// default while the user travels.
struct WallTime
{
    QDate day;
    QTime clock;

    static WallTime at(Date moment, const QByteArray &zone);
    /// A time that the clocks skip is moved on by as much as they jump. One that they repeat is the first.
    Date moment(const QByteArray &zone) const;
};
