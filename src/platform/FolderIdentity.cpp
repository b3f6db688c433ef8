#include "platform/FolderIdentity.h"

#include <QFile>

#include <fcntl.h>
#include <sys/stat.h>

std::optional<FolderIdentity> FolderIdentity::of(const QString &path)
{
    struct statx found = {};
    const int flags = AT_SYMLINK_NOFOLLOW | AT_NO_AUTOMOUNT;
    if (statx(AT_FDCWD, QFile::encodeName(path), flags, STATX_TYPE | STATX_INO | STATX_BTIME, &found) != 0)
        return {};
    if (!S_ISDIR(found.stx_mode) || !(found.stx_mask & STATX_BTIME))
        return {};
    const double seconds = double(found.stx_btime.tv_sec) + found.stx_btime.tv_nsec / 1e9;
    return FolderIdentity{found.stx_ino, Date::fromUnix(seconds)};
}
