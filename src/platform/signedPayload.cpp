#include "platform/signedPayload.h"

#include "base/JsonReader.h"
#include "platform/Crypto.h"

namespace {
struct Envelope
{
    /// JSON in a string, because the signature counts its bytes.
    QString payload;
    QByteArray signature;
};
BOOST_DESCRIBE_STRUCT(Envelope, (), (payload, signature))
}

std::optional<QByteArray> signedPayload(const QByteArray &envelope, QByteArrayView publicKey)
{
    try {
        const auto [text, signature] = fromJson<Envelope>(envelope);
        const QByteArray payload = text.toUtf8();
        return Crypto::hasSigned(publicKey, payload, signature) ? std::optional(payload) : std::nullopt;
    } catch (const JsonError &) {
        return std::nullopt;
    }
}
