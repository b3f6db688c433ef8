#pragma once

#include "engine/account/OAuth.h"

#include <optional>

/// One attempt to sign in on Google's page, which redirects the browser to a port of this computer.
struct GoogleChallenge
{
    QString state = OAuth::randomText();
    QString nonce = OAuth::randomText();
    /// The code verifier of RFC 7636.
    QString verifier = OAuth::randomText() + OAuth::randomText();

    /// Where the attempt begins.
    QUrl authorization(const QUrl &endpoint, const QString &client, quint16 port) const;
    /// The code in an HTTP request, which is empty when the user has declined. std::nullopt when the request is not the
    /// redirect of this attempt.
    std::optional<QString> response(const QString &request, quint16 port) const;
};
