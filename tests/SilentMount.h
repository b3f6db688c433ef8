#pragma once

#include <QFile>

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

/// Covers a folder with a FUSE file system that nobody serves. Every look at it waits, as for a network that has gone.
class SilentMount
{
public:
    /// Called by `initMain`, because only a process without threads can get a mount namespace of its own. In it nothing
    /// stays behind after a crash, and nobody else waits.
    static void enterOwnNamespace()
    {
        hasOwnMounts = unshare(CLONE_NEWNS) == 0 && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0;
    }

    explicit SilentMount(const QString &folder) : m_folder(QFile::encodeName(folder))
    {
        const QByteArray id = QByteArray::number(getuid()), group = QByteArray::number(getgid());
        const QByteArray options =
            "fd=" + QByteArray::number(m_device) + ",rootmode=40000,user_id=" + id + ",group_id=" + group;
        m_isMounted = hasOwnMounts && mount("silent", m_folder, "fuse", 0, options.constData()) == 0;
    }
    ~SilentMount()
    {
        // This ends all that wait.
        close(m_device);
        if (m_isMounted)
            umount2(m_folder, MNT_DETACH);
    }
    Q_DISABLE_COPY(SilentMount)

    /// False without /dev/fuse or the right to mount.
    bool isMounted() const { return m_isMounted; }

private:
    static inline bool hasOwnMounts = false;

    QByteArray m_folder;
    int m_device = open("/dev/fuse", O_RDWR | O_CLOEXEC);
    bool m_isMounted = false;
};
