#pragma once

#include <QByteArray>
#include <QString>

#include <atomic>
#include <thread>

#include <fcntl.h>
#include <linux/fs.h>
#include <sys/syscall.h>
#include <unistd.h>

/// While it lives, two paths change places without a pause, as a hostile command of the agent could do it.
class Exchange
{
public:
    Exchange(const QString &one, const QString &other)
        : m_thread([this, one = one.toUtf8(), other = other.toUtf8()] {
            while (!m_hasEnded)
                syscall(SYS_renameat2, AT_FDCWD, one.constData(), AT_FDCWD, other.constData(), RENAME_EXCHANGE);
        })
    {
    }
    ~Exchange()
    {
        m_hasEnded = true;
        m_thread.join();
    }

private:
    std::atomic_bool m_hasEnded = false;
    std::thread m_thread;
};
