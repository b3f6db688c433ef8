#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/backend/Account.h"

#include <QObject>
#include <QProperty>
#include <QUuid>

class Backend;
class LibraryState;

/// Whose allowance the model's answers use up, and how much of it is left.
class AccountState : public QObject, private ProblemListener
{
    Q_OBJECT

public:
    AccountState(LibraryState &library, Backend &backend);

    /// The stored account, or a guest's when there is none yet. Throws a Problem when the backend gives none.
    Task<Account> signedUp();
    /// Puts this account in force. A guest's is kept for signing out.
    void signIn(const Account &account);
    /// Asks the backend whether the account may go on, and how much of its allowance is left. Throws a Problem if not.
    Task<> refresh(Account account);
    /// The same where nobody waits for it.
    void refreshUsage();
    /// An answer of the model has made the known counters wrong.
    void forgetUsage();

    /// The user is signing in.
    bool authenticating() const { return m_authenticating; }
    void setAuthenticating(bool isSigningIn) { m_authenticating = isSigningIn; }

    /// By which scheduled tasks know their account. Empty without one.
    QString automationOwner() const;

signals:
    void authenticatingChanged();

private:
    void store(const Account &account);
    void update(const Account &fresh);
    /// A failed refresh has no consequence: the next one comes soon.
    void hear(const Problem &) override {}

    LibraryState &m_library;
    Backend &m_backend;
    /// Of several answers on their way only the newest counts.
    QUuid m_usageVersion;
    Q_OBJECT_BINDABLE_PROPERTY(AccountState, bool, m_authenticating, &AccountState::authenticatingChanged)
    Scope m_work{*this};
};
