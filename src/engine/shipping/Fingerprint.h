#pragma once

#include <QStringList>

#include <optional>

/// Tells whether a file is still the one that the user has confirmed.
struct Fingerprint
{
    /// Its type and permissions.
    unsigned mode = 0;
    /// Of what git stores: for a link that is where it leads, not what is there.
    QByteArray hash;

    /// One for each path below the folder; std::nullopt for a file that does not exist. What is neither a regular file
    /// nor a link is a Problem. Reads every file, so call it in the background.
    static QList<std::optional<Fingerprint>> of(const QStringList &paths, const QString &folder);

    bool operator==(const Fingerprint &) const = default;
};
