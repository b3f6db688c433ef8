#pragma once

#include <QByteArray>

#include <unicode/timezone.h>

#include <memory>

/// The zone of an IANA name such as "Europe/Berlin". For one that ICU doesn't know, what it makes of this computer's.
inline std::unique_ptr<icu::TimeZone> icuZone(const QByteArray &name)
{
    std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::createTimeZone(icu::UnicodeString::fromUTF8(name.constData())));
    if (*zone == icu::TimeZone::getUnknown())
        zone.reset(icu::TimeZone::detectHostTimeZone());
    return zone;
}
