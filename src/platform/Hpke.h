#pragma once

#include <QByteArray>

/// The sender's side of HPKE (RFC 9180): base mode with DHKEM(P-256, HKDF-SHA256), HKDF-SHA256 and AES-256-GCM.
namespace Hpke {
/// Encrypts one message so that only the owner of the key, an uncompressed point, can read it. Gives the encapsulated
/// key (65 bytes), as many bytes as were given, and a tag (16 bytes). Throws a Problem for what is no such key.
QByteArray seal(const QByteArray &plain, const QByteArray &recipientKey, const QByteArray &info);
}
