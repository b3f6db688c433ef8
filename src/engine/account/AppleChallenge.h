#pragma once

#include "engine/account/OAuth.h"

#include <QJsonObject>

struct BackendSettings;

/// One attempt to sign in on Apple's page.
struct AppleChallenge
{
    const BackendSettings &settings;
    QString nonce = OAuth::randomText() + OAuth::randomText();
    QString state = OAuth::randomText();

    /// Where the attempt begins.
    QUrl url() const;
    bool isApplePage(const QUrl &page) const;
    /// The body for the backend's route "login". Throws a Problem unless Apple has redirected here for this attempt.
    QJsonObject credential(const QUrl &redirect) const;
};
