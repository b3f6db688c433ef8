#pragma once

#include <QByteArray>

#include <optional>

/// Opens an envelope `{"payload": TEXT, "signature": BASE64}`. Returns std::nullopt when it is none, or when the owner
/// of this Ed25519 key has not signed the text.
std::optional<QByteArray> signedPayload(const QByteArray &envelope, QByteArrayView publicKey);
