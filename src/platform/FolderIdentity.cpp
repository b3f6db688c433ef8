#include "platform/FolderIdentity.h"

#include "platform/lookBriefly.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>

static std::optional<FolderIdentity> look(const QString &path)
{
    struct statx found = {};
    const int flags = AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT;
    if (statx(AT_FDCWD, QFile::encodeName(path), flags, STATX_TYPE | STATX_INO | STATX_BTIME, &found) != 0)
        return {};
    if (!S_ISDIR(found.stx_mode))
        return {};
    if (!(found.stx_mask & STATX_BTIME))
        return FolderIdentity{found.stx_ino, std::nullopt};
    const double seconds = double(found.stx_btime.tv_sec) + found.stx_btime.tv_nsec / 1e9;
    return FolderIdentity{found.stx_ino, Date::fromUnix(seconds)};
}

std::optional<FolderIdentity> FolderIdentity::of(const QString &path)
{
    return lookBriefly(path, [path] { return look(path); }).value_or(std::nullopt);
}
