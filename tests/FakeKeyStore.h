#pragma once

#include "base/Problem.h"
#include "platform/KeyStore.h"

#include <QSemaphore>
#include <QThread>

#include <atomic>

/// A keyring for tests.
class FakeKeyStore final : public KeyStore
{
public:
    std::optional<QByteArray> stored;
    bool isLocked = false;
    /// Asks the user, who doesn't answer.
    bool isAsking = false;
    std::atomic_bool isInUse = false;

    std::optional<QByteArray> key() override
    {
        if (isAsking) {
            isInUse = true;
            m_end.acquire();
            QThread::msleep(20);
            isInUse = false;
        }
        if (isLocked)
            throw Problem("The keyring is locked.");
        return stored;
    }
    void keep(const QByteArray &key) override
    {
        if (isLocked)
            throw Problem("The keyring is locked.");
        stored = key;
    }
    void close() override { m_end.release(); }

private:
    QSemaphore m_end;
};
