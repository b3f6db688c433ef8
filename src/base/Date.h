#pragma once

#include <QDateTime>

/// A moment, as stored files hold it: the seconds since the beginning of 2001 in UTC. It stays exactly what was read,
/// because the birth time of a folder is recognised by it.
struct Date
{
    double seconds = 0;

    static Date now() { return from(QDateTime::currentDateTimeUtc()); }
    static Date from(const QDateTime &time) { return fromUnix(double(time.toMSecsSinceEpoch()) / 1000); }
    static constexpr Date fromUnix(double seconds) { return {seconds - begin}; }

    constexpr double toUnix() const { return seconds + begin; }
    QDateTime toDateTime() const { return QDateTime::fromMSecsSinceEpoch(qRound64(toUnix() * 1000)); }

    constexpr Date operator+(double more) const { return {seconds + more}; }
    constexpr auto operator<=>(const Date &) const = default;

private:
    static constexpr double begin = 978'307'200;
};
