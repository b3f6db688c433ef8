#pragma once

#include "base/Date.h"

#include <optional>

/// Times in one form of ISO 8601: "2027-03-07T09:00:00", then "Z" or an offset such as "+01:00".
namespace IsoTime {
/// With the offset that the user's time zone has at that moment.
QString write(Date time);
/// `std::nullopt` for any other form, and for a day or time that doesn't exist.
std::optional<Date> read(const QString &text);
}
