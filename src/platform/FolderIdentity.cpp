#include "platform/FolderIdentity.h"

#include "platform/Descriptor.h"
#include "platform/lookBriefly.h"

#include <QFile>

#include <fcntl.h>
#include <linux/magic.h>
#include <linux/openat2.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>

// FAT and exFAT have no inode numbers. The system makes one up whenever it reads a folder anew.
static bool isNumbered(const Descriptor &folder)
{
    struct statfs disk = {};
    return fstatfs(folder.number(), &disk) != 0 ||
           (disk.f_type != MSDOS_SUPER_MAGIC && disk.f_type != EXFAT_SUPER_MAGIC);
}

static std::optional<FolderIdentity> look(const QString &path)
{
    const QByteArray name = QFile::encodeName(path);
    // A link on the way could lead elsewhere tomorrow.
    const open_how how = {.flags = O_PATH | O_CLOEXEC, .mode = 0, .resolve = RESOLVE_NO_SYMLINKS};
    const Descriptor folder(int(syscall(SYS_openat2, AT_FDCWD, name.constData(), &how, sizeof how)));
    struct statx found = {};
    if (statx(folder.number(), "", AT_EMPTY_PATH, STATX_TYPE | STATX_INO | STATX_BTIME, &found) != 0)
        return {};
    if (!S_ISDIR(found.stx_mode))
        return {};
    if (!(found.stx_mask & STATX_BTIME))
        return FolderIdentity{found.stx_ino, std::nullopt};
    const Date created = Date::fromUnix(double(found.stx_btime.tv_sec) + found.stx_btime.tv_nsec / 1e9);
    if (isNumbered(folder))
        return FolderIdentity{found.stx_ino, created};
    // The outermost one, always number 1 there, has no birth time either.
    return FolderIdentity{0, found.stx_ino == 1 ? std::nullopt : std::optional(created)};
}

std::optional<FolderIdentity> FolderIdentity::of(const QString &path)
{
    return lookBriefly(path, [path] { return look(path); }).value_or(std::nullopt);
}
