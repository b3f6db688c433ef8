#pragma once

#include <QStringList>

#include <optional>

/// Tells whether a file is still the one that the user has confirmed.
struct Fingerprint
{
    /// Its type and permissions.
    unsigned mode = 0;
    QByteArray hash;

    /// One for each path below the folder; std::nullopt for a file that does not exist. Links and whatever else is no
    /// regular file are a Problem. Reads every file, so call it in the background.
    static QList<std::optional<Fingerprint>> of(const QStringList &paths, const QString &folder);

    bool operator==(const Fingerprint &) const = default;
};
