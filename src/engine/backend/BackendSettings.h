#pragma once

#include "base/Record.h"
#include "platform/NetworkHttp.h"

/// Where the backend is, and the keys that belong to it. `resources/backend.json` says so, unless the environment
/// variables of `local/README.md` name another one.
struct BackendSettings
{
    QUrl address;
    /// Signs the prompt releases: Ed25519.
    QByteArray promptKey;
    /// Web searches are sealed to it: an uncompressed point of P-256.
    QByteArray searchKey;

    static BackendSettings load();

    /// The one that the environment names for this backend, for the NetworkHttp that is to reach it.
    OwnCertificate ownCertificate() const;
};
BOOST_DESCRIBE_STRUCT(BackendSettings, (), (address, promptKey, searchKey))
