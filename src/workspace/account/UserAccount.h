#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "workspace/account/PromptUpdates.h"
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
    Q_PROPERTY(TokenUse *tokenUse READ tokenUse CONSTANT)

public:
    explicit UserAccount(Core &core);

    TokenUse *tokenUse() { return &m_tokenUse; }

    /// Puts the guest's account back. Does nothing while a turn runs, because it is paid by the account, nor while the
    /// user signs in.
    Q_INVOKABLE void signOut();

signals:
    /// The user has signed in or out, and the library holds the other account.
    void switched();

private:
    Task<> endSession(QString token);
    /// The session at the backend stays open then. The user is signed out all the same.
    void hear(const Problem &) override {}

    Core &m_core;
    PromptUpdates m_promptUpdates;
    TokenUse m_tokenUse;
    Scope m_work{*this};
};
