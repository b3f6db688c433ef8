#pragma once

#include "platform/KeyStore.h"

#include <memory>

/// The keyring of the desktop, by the interface that GNOME and KDE share.
class Keyring final : public KeyStore
{
public:
    Keyring();
    ~Keyring() override;

    std::optional<QByteArray> key() override;
    void keep(const QByteArray &key) override;
    void close() override;

private:
    struct Calls;
    std::unique_ptr<Calls> m_calls;
};
