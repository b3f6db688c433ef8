#include "base/IsoTime.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString IsoTime::write(Date time)
{
    const QDateTime local = time.toDateTime();
    return local.toOffsetFromUtc(local.offsetFromUtc()).toString(Qt::ISODate);
}

std::optional<Date> IsoTime::read(const QString &text)
{
    // Qt alone would also take fractions, and times without seconds or offset.
    static const QRegularExpression form(uR"(\A\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(Z|[+-]\d\d:?\d\d)\z)"_s);
    const QDateTime time = form.match(text).hasMatch() ? QDateTime::fromString(text, Qt::ISODate) : QDateTime();
    return time.isValid() ? std::optional(Date::from(time)) : std::nullopt;
}
