#pragma once

#include <QByteArray>

#include <optional>

/// Digests, signatures and sealed bytes.
namespace Crypto {
/// For keys and whatever nobody may guess.
QByteArray randomBytes(int count);

QByteArray sha256(QByteArrayView bytes);
QByteArray hmacSha256(QByteArrayView key, QByteArrayView message);

/// True when the owner of this Ed25519 key (32 bytes) has signed the message (64 bytes).
bool hasSigned(QByteArrayView publicKey, QByteArrayView message, QByteArrayView signature);

/// Encrypts with AES-256-GCM. The key has 32 bytes; the result is a fresh nonce of 12 bytes, then as many bytes as were
/// given, then a tag of 16 bytes.
QByteArray seal(QByteArrayView plain, QByteArrayView key);
/// Nothing when the bytes were not sealed with this key or have changed since.
std::optional<QByteArray> open(QByteArrayView sealed, QByteArrayView key);
}
