#include "platform/Crypto.h"

#include "base/Problem.h"
#include "platform/Owned.h"

#include <QIODevice>

#include <openssl/core_names.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <unistd.h>

#include <algorithm>
#include <memory>

static constexpr int tagSize = 16;
static constexpr int keySize = 32;
static constexpr int pointSize = 65;

using Cipher = Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free>;
using Digest = Owned<EVP_MD_CTX, EVP_MD_CTX_free>;
using Key = Owned<EVP_PKEY, EVP_PKEY_free>;
using Derivation = Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free>;

// A thread of the pool can still be freeing its share of OpenSSL's state when the process ends, so that state stays.
static void skipCleanupAtExit()
{
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
}
Q_CONSTRUCTOR_FUNCTION(skipCleanupAtExit)

static const uchar *in(QByteArrayView bytes)
{
    return reinterpret_cast<const uchar *>(bytes.data());
}

static uchar *out(QByteArray &bytes)
{
    return reinterpret_cast<uchar *>(bytes.data());
}

// What can't fail with correct arguments, except when memory or the system's random numbers are missing.
static void must(bool succeeded)
{
    if (!succeeded)
        throw Problem(QStringLiteral("This computer can’t encrypt at the moment."));
}

QByteArray Crypto::randomBytes(int count)
{
    QByteArray bytes(count, Qt::Uninitialized);
    // The library's own generator keeps a state for each thread, and loses those of the threads that live to the end.
    must(getentropy(out(bytes), size_t(count)) == 0);
    return bytes;
}

QByteArray Crypto::sha256(QByteArrayView bytes)
{
    QByteArray digest(32, Qt::Uninitialized);
    must(EVP_Digest(in(bytes), size_t(bytes.size()), out(digest), nullptr, EVP_sha256(), nullptr) == 1);
    return digest;
}

QByteArray Crypto::sha256(QIODevice &file)
{
    const Digest state(EVP_MD_CTX_new());
    must(state && EVP_DigestInit_ex(state.get(), EVP_sha256(), nullptr) == 1);
    char piece[64 * 1024];
    while (const qint64 count = file.read(piece, sizeof piece)) {
        if (count < 0)
            throw Problem(file.errorString());
        must(EVP_DigestUpdate(state.get(), piece, size_t(count)) == 1);
    }
    QByteArray digest(32, Qt::Uninitialized);
    must(EVP_DigestFinal_ex(state.get(), out(digest), nullptr) == 1);
    return digest;
}

QByteArray Crypto::hmacSha256(QByteArrayView key, QByteArrayView message)
{
    QByteArray code(32, Qt::Uninitialized);
    must(HMAC(EVP_sha256(), key.data(), int(key.size()), in(message), size_t(message.size()), out(code), nullptr));
    return code;
}

bool Crypto::hasSigned(QByteArrayView publicKey, QByteArrayView message, QByteArrayView signature)
{
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, in(publicKey), size_t(publicKey.size())));
    const Digest verification(EVP_MD_CTX_new());
    return key && verification && EVP_DigestVerifyInit(verification.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(
               verification.get(), in(signature), size_t(signature.size()), in(message), size_t(message.size())) == 1;
}

Crypto::Agreement Crypto::agreeWith(QByteArrayView publicKey)
{
    const Key own(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
    const Key other(EVP_PKEY_new());
    must(own && other && EVP_PKEY_copy_parameters(other.get(), own.get()) == 1);
    // This also refuses a point that is not on the curve.
    if (publicKey.size() != pointSize || EVP_PKEY_set1_encoded_public_key(other.get(), in(publicKey), pointSize) != 1)
        throw Problem(QStringLiteral("The recipient’s key is not valid."));

    Agreement agreement{QByteArray(pointSize, Qt::Uninitialized), QByteArray(keySize, Qt::Uninitialized)};
    size_t size = 0;
    must(EVP_PKEY_get_octet_string_param(
             own.get(), OSSL_PKEY_PARAM_ENCODED_PUBLIC_KEY, out(agreement.publicKey), pointSize, &size) == 1);
    const Derivation derivation(EVP_PKEY_CTX_new(own.get(), nullptr));
    size = keySize;
    must(derivation && EVP_PKEY_derive_init(derivation.get()) == 1 &&
         EVP_PKEY_derive_set_peer(derivation.get(), other.get()) == 1 &&
         EVP_PKEY_derive(derivation.get(), out(agreement.secret), &size) == 1);
    return agreement;
}

Crypto::Sealing::Sealing(QByteArrayView key) : Sealing(key, randomBytes(nonceSize)) {}

Crypto::Sealing::Sealing(QByteArrayView key, const QByteArray &nonce)
    : m_nonce(nonce)
    , m_cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free)
{
    Q_ASSERT(key.size() == keySize && nonce.size() == nonceSize);
    must(m_cipher && EVP_EncryptInit_ex2(m_cipher.get(), EVP_aes_256_gcm(), in(key), in(m_nonce), nullptr));
}

Crypto::Sealing::~Sealing() = default;

QByteArray Crypto::Sealing::add(QByteArrayView plain)
{
    QByteArray sealed(plain.size(), Qt::Uninitialized);
    int count = 0;
    must(EVP_EncryptUpdate(m_cipher.get(), out(sealed), &count, in(plain), int(plain.size())));
    return sealed;
}

QByteArray Crypto::Sealing::tag()
{
    QByteArray tag(tagSize, Qt::Uninitialized);
    int count = 0;
    must(EVP_EncryptFinal_ex(m_cipher.get(), out(tag), &count) &&
         EVP_CIPHER_CTX_ctrl(m_cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, out(tag)));
    return tag;
}

QByteArray Crypto::seal(QByteArrayView plain, QByteArrayView key)
{
    Sealing sealing(key);
    QByteArray sealed = sealing.nonce();
    sealed += sealing.add(plain);
    sealed += sealing.tag(); // Only now: the operands of one sum could be worked out in any order.
    return sealed;
}

std::optional<QByteArray> Crypto::open(QByteArray sealed, QByteArrayView key)
{
    if (sealed.size() < nonceSize + tagSize || key.size() != keySize)
        return std::nullopt;
    const QByteArray nonce = sealed.first(nonceSize);
    QByteArray tag = sealed.last(tagSize);
    // Not remove(), which leaves a gap at the front, and such an array is copied when it grows.
    QByteArray text = std::move(sealed);
    std::shift_left(text.begin(), text.end(), nonceSize);
    text.chop(nonceSize + tagSize);

    const Cipher cipher(EVP_CIPHER_CTX_new());
    int count = 0;
    must(cipher && EVP_DecryptInit_ex2(cipher.get(), EVP_aes_256_gcm(), in(key), in(nonce), nullptr));
    // In pieces, because the library counts in int, and what was sealed in pieces can have more than 2 GB.
    constexpr qsizetype piece = 1 << 30;
    for (qsizetype i = 0; i < text.size(); i += piece)
        must(EVP_DecryptUpdate(
            cipher.get(), out(text) + i, &count, in(text) + i, int(std::min(piece, text.size() - i))));
    must(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()));
    // This is where the tag is compared.
    if (EVP_DecryptFinal_ex(cipher.get(), out(text) + text.size(), &count) != 1)
        return std::nullopt;
    return text;
}
