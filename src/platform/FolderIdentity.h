#pragma once

#include "base/Date.h"

#include <QString>

#include <optional>

/// What stays the same of a folder when it is moved or renamed, and differs for a new folder of the same name.
struct FolderIdentity
{
    quint64 number = 0;
    /// A new folder can get the inode number of a deleted one at once. This tells them apart. Many FUSE and network
    /// file systems don't know it: there a folder can be used, but never recognised.
    std::optional<Date> created;

    bool operator==(const FolderIdentity &) const = default;

    /// Empty for what is no folder or lies behind a link. Where the file system can hang, also after two seconds
    /// without an answer, and then at once for some time.
    static std::optional<FolderIdentity> of(const QString &path);
};
