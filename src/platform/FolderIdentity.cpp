#include "platform/FolderIdentity.h"

#include "platform/Mounts.h"

#include <QFile>
#include <QHash>
#include <QMutex>

#include <fcntl.h>
#include <future>
#include <sys/stat.h>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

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

namespace {
/// Nothing can end a look that hangs, so its thread is left behind. Until it answers it stands for all later looks.
struct LastingLook
{
    std::shared_future<std::optional<FolderIdentity>> identity;
    Clock::time_point begin;

    bool isUnderWay() const
    {
        // The dead mount may have been replaced by one that answers.
        return identity.valid() && identity.wait_for(0s) != std::future_status::ready && Clock::now() < begin + 10s;
    }
};
}

static LastingLook lookFor(const QString &path)
{
    static QMutex mutex;
    static QHash<QString, LastingLook> looks;
    const QMutexLocker lock(&mutex);
    LastingLook &last = looks[path];
    if (!last.isUnderWay()) {
        std::packaged_task<std::optional<FolderIdentity>()> task([path] { return look(path); });
        last = {task.get_future().share(), Clock::now()};
        std::thread(std::move(task)).detach();
    }
    return last;
}

std::optional<FolderIdentity> FolderIdentity::of(const QString &path)
{
    if (!Mounts::canHang(path))
        return look(path);
    const LastingLook look = lookFor(path);
    const bool hasAnswered = look.identity.wait_until(look.begin + 2s) == std::future_status::ready;
    return hasAnswered ? look.identity.get() : std::nullopt;
}
