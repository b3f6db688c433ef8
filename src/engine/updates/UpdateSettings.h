#pragma once

#include "base/Record.h"

#include <QUrl>
#include <QVersionNumber>

#include <optional>

/// What `tools/release` has written into the package, as `updates.json`.
struct UpdateSettings
{
    QUrl feed;
    /// Signs the feed: Ed25519.
    QByteArray key;
    // Of the package that the file came with.
    QString version;
    QString architecture;

    /// Returns std::nullopt when there is no such file, and throws a Problem when it can't be used.
    static std::optional<UpdateSettings> read(const QString &path);

    bool isOlderThan(const QString &otherVersion) const
    {
        return QVersionNumber::fromString(version) < QVersionNumber::fromString(otherVersion);
    }
};
BOOST_DESCRIBE_STRUCT(UpdateSettings, (), (feed, key, version, architecture))
