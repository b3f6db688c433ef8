#include "workspace/account/SignIn.h"

#include "engine/account/GoogleLogin.h"
#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "workspace/core/Core.h"

#include <QScopeGuard>

using namespace Qt::StringLiterals;

static const QString appleRoute = u"login"_s;
static const QString googleRoute = u"login/google"_s;

SignIn::SignIn(Core &core) : m_core(core), m_work(core.window)
{
    connect(&core.turn, &Turn::statusChanged, this, &SignIn::changed);
    connect(&core.account, &AccountState::authenticatingChanged, this, &SignIn::changed);
    connect(&core.window, &WindowState::layersChanged, this, &SignIn::followSheet);
}

bool SignIn::isPossible() const
{
    return !m_core.turn.isRunning() && !authenticating();
}

bool SignIn::authenticating() const
{
    return m_core.account.authenticating();
}

void SignIn::startAppleLogin()
{
    if (apple() || !isPossible())
        return;
    m_core.window.dismissError();
    m_core.window.settings(WindowState::SettingsPage::profile);
    auto *login = new AppleLogin(m_core.services.web, m_core.services.backendSettings, this);
    connect(login, &AppleLogin::succeeded, this, [this](const QJsonObject &credential) {
        endAppleLogin();
        if (isPossible())
            m_work.start(authenticate(appleRoute, credential));
    });
    connect(login, &AppleLogin::failed, this, [this](const QString &sentence) {
        endAppleLogin();
        m_core.window.setError(sentence);
    });
    m_apple = login;
    login->begin();
}

void SignIn::endAppleLogin()
{
    if (!apple())
        return;
    apple()->disconnect(this);
    apple()->deleteLater();
    m_apple = nullptr;
}

void SignIn::startGoogleLogin()
{
    if (isPossible())
        m_work.restart(googleRoute, authenticate(googleRoute, {}));
}

void SignIn::cancelGoogleLogin()
{
    m_work.stop(googleRoute);
}

Task<> SignIn::authenticate(QString route, QJsonObject body)
{
    m_isWithGoogle = route == googleRoute;
    m_core.account.setAuthenticating(true);
    const auto end = qScopeGuard([this] {
        m_core.account.setAuthenticating(false);
        m_isWithGoogle = false;
    });
    m_core.window.dismissError();
    // Else the account would not be saved, and the stored one would replace it when the library opens.
    const bool isOpen = co_await m_core.library.load();
    if (!isOpen)
        co_return;
    if (isWithGoogle())
        body = co_await askGoogle();
    Account account = co_await m_core.services.backend.requestAccount(route, body);
    (isWithGoogle() ? account.google : account.apple) = true;

    // The agent that a chat keeps asks in the name of the old account.
    m_core.turn.stop();
    m_core.account.signIn(account);
    emit succeeded();
    m_core.window.setShowAccount(false);
    const auto isOfGuest = [this](const ScheduledTask &task) {
        return !task.paused && task.owner != m_core.account.automationOwner();
    };
    if (std::ranges::any_of(m_core.library.content().scheduled, isOfGuest))
        m_core.window.warn(u"Your automations pause until you resume them"_s);
}

Task<QJsonObject> SignIn::askGoogle()
{
    GoogleLogin login(m_core.services.backend, m_core.services.backendSettings.googleAuthorization);
    co_return co_await login.begin();
}

void SignIn::followSheet()
{
    if (m_core.window.showAccount())
        return;
    endAppleLogin();
    cancelGoogleLogin();
}
