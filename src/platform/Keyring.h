#pragma once

#include "platform/KeyStore.h"

/// The keyring of the desktop, by the interface that GNOME and KDE share.
class Keyring final : public KeyStore
{
public:
    std::optional<QByteArray> key() override;
    void keep(const QByteArray &key) override;
};
