#pragma once

#include <QByteArray>

#include <memory>
#include <optional>

class QIODevice;
struct evp_cipher_ctx_st;

/// Digests, signatures and sealed bytes.
namespace Crypto {
/// For keys and whatever nobody may guess. At most 256 bytes.
QByteArray randomBytes(int count);

QByteArray sha256(QByteArrayView bytes);
/// Of all that is left to read, which is never in memory as a whole. A failure to read is a Problem.
QByteArray sha256(QIODevice &file);
QByteArray hmacSha256(QByteArrayView key, QByteArrayView message);

/// True when the owner of this Ed25519 key (32 bytes) has signed the message (64 bytes).
bool hasSigned(QByteArrayView publicKey, QByteArrayView message, QByteArrayView signature);

struct Agreement
{
    /// What the other side needs to arrive at the same secret.
    QByteArray publicKey;
    QByteArray secret;
};
/// ECDH on P-256, with a fresh key of ours. Public keys are uncompressed points; anything else is a Problem.
Agreement agreeWith(QByteArrayView publicKey);

inline constexpr int nonceSize = 12;

/// Encrypts with AES-256-GCM. The key has 32 bytes; the result is a fresh nonce of 12 bytes, then as many bytes as were
/// given, then a tag of 16 bytes.
QByteArray seal(QByteArrayView plain, QByteArrayView key);
/// The same for bytes that come in pieces: the nonce, then each piece, then the tag are what seal() would give.
class Sealing
{
public:
    explicit Sealing(QByteArrayView key);
    /// For a protocol that prescribes the nonce. It must never be used twice with one key.
    Sealing(QByteArrayView key, const QByteArray &nonce);
    ~Sealing();

    QByteArray nonce() const { return m_nonce; }
    QByteArray add(QByteArrayView plain);
    QByteArray tag();

private:
    QByteArray m_nonce;
    std::unique_ptr<evp_cipher_ctx_st, void (*)(evp_cipher_ctx_st *)> m_cipher;
};

/// Returns std::nullopt when the bytes were not sealed with this key or have changed since. Bytes that are moved
/// in are decrypted in place.
std::optional<QByteArray> open(QByteArray sealed, QByteArrayView key);
}
