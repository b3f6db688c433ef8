#pragma once

#include <QByteArray>

#include <optional>

/// Keeps the key of the user's library. A test hands over one that needs no keyring.
///
/// Both calls can wait for the user to unlock something, so they are made on a thread that may.
class KeyStore
{
public:
    virtual ~KeyStore() = default;

    /// Returns std::nullopt when there is no key. Throws a Problem when that can't be said, because the store is locked
    /// or refuses.
    virtual std::optional<QByteArray> key() = 0;
    /// Throws a Problem when the key is not kept.
    virtual void keep(const QByteArray &key) = 0;

    /// Ends a call on another thread that still waits for the user, and all later ones.
    virtual void close() = 0;
};
