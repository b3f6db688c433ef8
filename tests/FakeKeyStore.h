#pragma once

#include "base/Problem.h"
#include "platform/KeyStore.h"

/// A keyring for tests.
class FakeKeyStore final : public KeyStore
{
public:
    std::optional<QByteArray> stored;
    bool isLocked = false;

    std::optional<QByteArray> key() override
    {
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
    void close() override {}
};
