#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/account/GoogleChallenge.h"
#include "platform/LoopbackServer.h"

#include <QJsonObject>

class Backend;

struct GoogleTimeouts
{
    std::chrono::milliseconds redirect = std::chrono::seconds(180);
    std::chrono::milliseconds connection = std::chrono::seconds(8);
};

/// Opens Google's page in the user's browser, and listens until the browser comes back. For one attempt: the port and
/// all connections close with this object.
class GoogleLogin final : private ProblemListener
{
public:
    GoogleLogin(Backend &backend, const QUrl &endpoint, GoogleTimeouts timeouts = {});

    /// The body for the backend's route "login/google". Throws a Problem when there is none.
    Task<QJsonObject> begin();

private:
    Task<> openBrowser(QUrl page);
    Task<> serve(int socket);
    Task<> answer(LoopbackConnection *connection);
    void hear(const Problem &problem) override;

    Backend &m_backend;
    const QUrl m_endpoint;
    const GoogleTimeouts m_timeouts;
    const GoogleChallenge m_challenge;
    LoopbackServer m_listener;
    /// Woken by the code or by a failure.
    Waiting m_pending{m_timeouts.redirect};
    QString m_code;
    QString m_failure;
    Scope m_work{*this};
};
