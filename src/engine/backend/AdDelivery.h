#pragma once

#include "base/Record.h"

#include <QStringList>
#include <QUuid>

#include <optional>

/// The same for all that this run of the program sends, and another one for the next.
QUuid thisLaunch();

/// Which providers were asked to fill a sponsored slot, and who did.
struct AdDelivery
{
    QUuid id = QUuid::createUuid();
    QUuid session = thisLaunch();
    /// The backend knows desktop programs by this word.
    QString platform = QStringLiteral("mac");
    /// "banner" or "reply".
    QString surface = {};
    /// In the order in which they were asked.
    QStringList attempted = {};
    std::optional<QString> filled = {};
};
BOOST_DESCRIBE_STRUCT(AdDelivery, (), (id, session, platform, surface, attempted, filled))
