#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "workspace/account/Allowance.h"
#include "workspace/account/PromptUpdates.h"
#include "workspace/account/SignIn.h"
#include "workspace/account/TokenUse.h"

#include <QObject>
#include <qqmlintegration.h>

struct Core;

/// What the user does with the account, and what follows from having one.
class UserAccount : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Provider provider READ provider NOTIFY providerChanged)
    Q_PROPERTY(bool isSignedIn READ isSignedIn NOTIFY providerChanged)
    Q_PROPERTY(QString accountLabel READ accountLabel NOTIFY providerChanged)
    /// The address of the maker's site, to which a path can be appended.
    Q_PROPERTY(QString site READ site CONSTANT)
    Q_PROPERTY(SignIn *signIn READ signIn CONSTANT)
    Q_PROPERTY(Allowance *allowance READ allowance CONSTANT)
    Q_PROPERTY(TokenUse *tokenUse READ tokenUse CONSTANT)

public:
    /// With whom the user has signed in.
    enum class Provider { none, apple, google };
    Q_ENUM(Provider)

    explicit UserAccount(Core &core);

    Provider provider() const { return m_provider; }
    bool isSignedIn() const { return provider() != Provider::none; }
    QString accountLabel() const;
    QString site() const;

    SignIn *signIn() { return &m_signIn; }
    Allowance *allowance() { return &m_allowance; }
    TokenUse *tokenUse() { return &m_tokenUse; }

    /// Puts the guest's account back. Does nothing while a turn runs, because it is paid by the account, nor while the
    /// user signs in.
    Q_INVOKABLE void signOut();

signals:
    void providerChanged();
    /// The user has signed in or out, and the library holds the other account.
    void switched();

private:
    void followAccount();
    Task<> endSession(QString token);
    /// The session at the backend stays open then. The user is signed out all the same.
    void hear(const Problem &) override {}

    Core &m_core;
    Q_OBJECT_BINDABLE_PROPERTY(UserAccount, Provider, m_provider, &UserAccount::providerChanged)
    SignIn m_signIn{m_core};
    Allowance m_allowance{m_core};
    PromptUpdates m_promptUpdates;
    TokenUse m_tokenUse;
    Scope m_work{*this};
};
