#pragma once

#include "base/Problem.h"
#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>

class AccountState;
class Backend;
class Http;
class LibraryState;
class Turn;
struct Services;

/// Puts the guest's account back in the place of the one that the user has signed in with.
class SignOut : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    SignOut(const Services &services, LibraryState &library, AccountState &account, Turn &turn);

    /// Does nothing while a turn runs, because it is paid by the account, nor while the user signs in.
    Q_INVOKABLE void signOut();

private:
    Task<> endSession(QString token);
    /// The session at the backend stays open then. The user is signed out all the same.
    void hear(const Problem &) override {}

    Http &m_http;
    Backend &m_backend;
    LibraryState &m_library;
    AccountState &m_account;
    Turn &m_turn;
    Scope m_work{*this};
};
