#include "platform/FolderIdentity.h"

#include "platform/Mounts.h"

#include <QFile>

#include <fcntl.h>
#include <future>
#include <sys/stat.h>
#include <thread>

using namespace std::chrono_literals;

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
    if (!Mounts::canHang(path))
        return look(path);
    // Nothing can end the look. If it hangs, its thread is left behind.
    std::packaged_task<std::optional<FolderIdentity>()> task([path] { return look(path); });
    std::future<std::optional<FolderIdentity>> identity = task.get_future();
    std::thread(std::move(task)).detach();
    return identity.wait_for(2s) == std::future_status::ready ? identity.get() : std::nullopt;
}
