#include "platform/lookBriefly.h"

#include "platform/Descriptor.h"
#include "platform/Mounts.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QHash>
#include <QMutex>
#include <QThread>

#include <fcntl.h>
#include <future>
#include <poll.h>
#include <thread>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

static constexpr auto lookTimeout = 2s;
/// After that time there is another look, because the mount may have been replaced by one that answers.
static constexpr auto retryInterval = 10s;

bool isOnMainThread()
{
    return qApp && QThread::currentThread() == qApp->thread();
}

namespace {
/// Mounts::thatCanHang(), read again only when the system has mounted something.
class MountsThatCanHang
{
public:
    QStringList list()
    {
        const QMutexLocker lock(&m_mutex);
        pollfd change{m_table.number(), POLLPRI, 0};
        if (!m_isRead || poll(&change, 1, 0) != 0)
            m_folders = Mounts::thatCanHang();
        m_isRead = true;
        return m_folders;
    }

private:
    QMutex m_mutex;
    Descriptor m_table{open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC)};
    QStringList m_folders;
    bool m_isRead = false;
};

/// The last look at a mount.
struct LastLook
{
    std::shared_future<void> end;
    Clock::time_point begin;
    /// The one before it had to be given up.
    bool isRepeated = false;

    bool hangs() const
    {
        return end.valid() && end.wait_for(0s) != std::future_status::ready &&
               (isRepeated || Clock::now() >= begin + lookTimeout);
    }
};

/// Exists until the process ends, because a thread may still look then.
struct Looks
{
    MountsThatCanHang mounts;
    QMutex mutex;
    /// Guarded by the mutex.
    QHash<QString, LastLook> last;
};
}

static Looks &looks()
{
    static Looks &looks = *new Looks;
    return looks;
}

QString mountThatCanHang(const QString &path)
{
    const QString closest = Mounts::innermost(path, looks().mounts.list());
    // A disk may be mounted below it.
    return closest.isEmpty() || Mounts::canHang(path) ? closest : QString();
}

bool endsSoon(const QString &mount, std::function<void()> look)
{
    std::packaged_task<void()> task(std::move(look));
    const std::shared_future<void> end = task.get_future().share();
    bool isRepeated = false;
    {
        const QMutexLocker lock(&looks().mutex);
        LastLook &last = looks().last[mount];
        isRepeated = last.hangs();
        if (isRepeated && Clock::now() < last.begin + retryInterval)
            return false;
        last = {end, Clock::now(), isRepeated};
    }
    // Nothing can end a look that hangs, so its thread is left behind.
    std::thread(std::move(task)).detach();
    // The window has waited before. Its next look will know.
    const auto limit = isRepeated && isOnMainThread() ? 0s : lookTimeout;
    return end.wait_for(limit) == std::future_status::ready;
}

bool isReadable(const QString &path)
{
    return lookWithoutFreezing(path, [path] { return QFileInfo(path).isReadable(); });
}

bool isSilent(const QString &path)
{
    const QString mount = mountThatCanHang(path);
    const QMutexLocker lock(&looks().mutex);
    return !mount.isEmpty() && looks().last.value(mount).hangs();
}
