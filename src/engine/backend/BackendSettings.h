#pragma once

#include "base/Record.h"
#include "platform/NetworkHttp.h"

/// Where the backend is, and the keys and pages that belong to it. `resources/backend.json` says so, unless the
/// environment variables of `local/README.md` name another one.
struct BackendSettings
{
    QUrl address;
    /// Signs the prompt releases: Ed25519.
    QByteArray promptKey;
    /// Web searches are sealed to it: an uncompressed point of P-256.
    QByteArray searchKey;
    /// The maker's web site: a host and perhaps a port. Unlike `address`, it may be shown to a page or a browser.
    QUrl site;
    QUrl appleAuthorization;
    /// Apple's sign-in may show the pages of this host and of those below it.
    QString appleDomain;
    /// The id under which Apple knows whoever releases the program.
    QString appleClient;
    QUrl googleAuthorization;

    /// Ends the program when they have a flaw.
    static BackendSettings load();

    /// Why the program must not run with these. Empty when it may.
    QString flaw() const;

    /// The one that the environment names for this backend, for the NetworkHttp that is to reach it.
    OwnCertificate ownCertificate() const;
};
BOOST_DESCRIBE_STRUCT(BackendSettings, (),
    (address, promptKey, searchKey, site, appleAuthorization, appleDomain, appleClient, googleAuthorization))
