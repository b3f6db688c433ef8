#include "platform/Hpke.h"

#include "platform/Crypto.h"

using namespace Qt::StringLiterals;

namespace {
/// LabeledExtract and LabeledExpand of the RFC's section 4.
struct LabeledKdf
{
    QByteArray suite;

    QByteArray extract(const QByteArray &salt, const QByteArray &label, const QByteArray &material) const
    {
        return Crypto::hmacSha256(salt, "HPKE-v1" + suite + label + material);
    }

    /// At most 32 bytes, which one round of HKDF gives.
    QByteArray expand(const QByteArray &key, const QByteArray &label, const QByteArray &info, char length) const
    {
        const QByteArray labeledInfo = "\0"_ba + length + "HPKE-v1" + suite + label + info;
        return Crypto::hmacSha256(key, labeledInfo + '\x01').first(length);
    }
};
}

QByteArray Hpke::seal(const QByteArray &plain, const QByteArray &recipientKey, const QByteArray &info)
{
    const QByteArray noSalt(32, '\0');
    const Crypto::Agreement agreement = Crypto::agreeWith(recipientKey);
    const LabeledKdf kem{"KEM\x00\x10"_ba};
    const QByteArray shared = kem.expand(
        kem.extract(noSalt, "eae_prk", agreement.secret), "shared_secret", agreement.publicKey + recipientKey, 32);

    const LabeledKdf kdf{"HPKE\x00\x10\x00\x01\x00\x02"_ba};
    const QByteArray baseMode = "\0"_ba;
    const QByteArray context =
        baseMode + kdf.extract(noSalt, "psk_id_hash", {}) + kdf.extract(noSalt, "info_hash", info);
    const QByteArray secret = kdf.extract(shared, "secret", {});

    // The first message takes the base nonce as it is.
    Crypto::Sealing sealing(kdf.expand(secret, "key", context, 32), kdf.expand(secret, "base_nonce", context, 12));
    const QByteArray sealed = sealing.add(plain);
    return agreement.publicKey + sealed + sealing.tag();
}
