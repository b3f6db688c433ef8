#pragma once

#include "base/Date.h"

#include <QString>

#include <optional>

/// What stays the same of a folder when it is moved or renamed, and differs for a new folder of the same name.
struct FolderIdentity
{
    quint64 number = 0;
    /// A new folder can get the number of a deleted one at once. This tells them apart.
    Date created;

    bool operator==(const FolderIdentity &) const = default;

    /// Nothing for a link, for what is no folder, and where the file system doesn't know when folders were made. Where
    /// it can hang, no answer within two seconds counts as none.
    static std::optional<FolderIdentity> of(const QString &path);
};
