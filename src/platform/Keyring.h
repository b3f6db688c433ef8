#pragma once

#include "platform/KeyStore.h"

#include <atomic>

/// The keyring of the desktop, through the Secret Service interface.
class Keyring final : public KeyStore
{
public:
    std::optional<QByteArray> key() override;
    void keep(const QByteArray &key) override;
    void close() override;

private:
    template <class Call>
    auto wait(Call call);

    std::atomic<bool> m_isClosed = false;
};
