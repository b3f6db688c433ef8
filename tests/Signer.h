#pragma once

#include <QJsonDocument>
#include <QJsonObject>

#include <openssl/evp.h>

#include <memory>

/// Makes signed envelopes with a key of its own.
class Signer
{
public:
    QByteArray publicKey() const
    {
        QByteArray key(32, Qt::Uninitialized);
        size_t size = key.size();
        EVP_PKEY_get_raw_public_key(m_key.get(), reinterpret_cast<uchar *>(key.data()), &size);
        return key;
    }

    QByteArray publish(const QByteArray &payload) const
    {
        QByteArray signature(64, Qt::Uninitialized);
        size_t size = signature.size();
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(), EVP_MD_CTX_free);
        EVP_DigestSignInit(signing.get(), nullptr, nullptr, nullptr, m_key.get());
        EVP_DigestSign(signing.get(), reinterpret_cast<uchar *>(signature.data()), &size,
            reinterpret_cast<const uchar *>(payload.constData()), payload.size());
        return QJsonDocument({{"payload", QString(payload)}, {"signature", QString(signature.toBase64())}}).toJson();
    }

private:
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> m_key{
        EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free};
};
