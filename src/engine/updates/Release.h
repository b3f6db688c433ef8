#pragma once

#include "base/Problem.h"
#include "base/Record.h"

#include <optional>

struct UpdateSettings;

/// A feed or a package that is not what the publisher has signed for this computer.
class UnverifiedUpdate : public Problem
{
public:
    UnverifiedUpdate() : Problem(QStringLiteral("Unable to verify this update")) {}
};

/// The payload of a feed: one Debian package. `helpers/update` reads it too.
struct Release
{
    static constexpr qsizetype mostFeedBytes = 65'536;

    QString package;
    /// Such as 1.2+deb13, whose libraries are those of Debian 13.
    QString version;
    QString architecture;
    /// It lies beside the feed.
    QString file;
    qint64 size = 0;
    /// In hexadecimal.
    QString sha256;

    /// A release may be announced without a file.
    static constexpr std::array required{"package", "version"};

    /// What the feed offers to a program with these settings, or std::nullopt when that is no newer than the program.
    /// Throws a Problem when it is not for this computer.
    static std::optional<Release> offeredBy(const QByteArray &feed, const UpdateSettings &settings);

    bool operator==(const Release &) const = default;
};
BOOST_DESCRIBE_STRUCT(Release, (), (package, version, architecture, file, size, sha256))
