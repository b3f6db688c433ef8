#pragma once

#include "base/Scope.h"
#include "workspace/account/AppleLogin.h"

#include <QProperty>

struct Core;

/// Gets a credential from Apple or Google, and exchanges it for an account. A failure becomes the window's error.
///
/// Closing the settings sheet gives up Apple's page and the sign-in with Google.
class SignIn : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// No turn runs, which the account pays for, and no other sign-in.
    Q_PROPERTY(bool isPossible READ isPossible NOTIFY changed)
    Q_PROPERTY(bool authenticating READ authenticating NOTIFY changed)
    Q_PROPERTY(bool isWithGoogle READ isWithGoogle NOTIFY changed)
    /// Null unless Apple's page is shown.
    Q_PROPERTY(AppleLogin *apple READ apple NOTIFY appleChanged)

public:
    explicit SignIn(Core &core);

    bool isPossible() const;
    bool authenticating() const;
    bool isWithGoogle() const { return m_isWithGoogle; }
    AppleLogin *apple() const { return m_apple; }

    /// Shows Apple's page over the Profile page.
    Q_INVOKABLE void startAppleLogin();
    Q_INVOKABLE void endAppleLogin();
    Q_INVOKABLE void startGoogleLogin();
    Q_INVOKABLE void cancelGoogleLogin();

signals:
    void changed();
    void appleChanged();
    /// The library holds the new account.
    void succeeded();

private:
    Task<> authenticate(QString route, QJsonObject body);
    Task<QJsonObject> askGoogle();
    void followSheet();

    Core &m_core;
    Q_OBJECT_BINDABLE_PROPERTY(SignIn, bool, m_isWithGoogle, &SignIn::changed)
    Q_OBJECT_BINDABLE_PROPERTY(SignIn, AppleLogin *, m_apple, &SignIn::appleChanged)
    Scope m_work;
};
