#pragma once

#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

class AccountState;
class Approvals;
class Chats;
class Composer;
class CurrentProject;
class LibraryState;
class ProviderPause;
class Requests;
class Shipping;
class Turn;
class WindowState;
struct Submission;

/// What the user can do with a message: send it, at once or later, interrupt the agent with it, or go on after a
/// failure.
class Sending : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canSteer READ canSteer NOTIFY canSteerChanged)

public:
    Sending(LibraryState &library, WindowState &window, AccountState &account, ProviderPause &pause,
        Approvals &approvals, CurrentProject &project, Turn &turn, Composer &composer, Chats &chats, Shipping &shipping,
        Requests &requests);

    /// Sends what the composer holds. That gives the running turn of the chat another direction, and waits for
    /// attachments that are still being read.
    Q_INVOKABLE void send();
    /// Sends the chat's last request again, which has failed.
    Q_INVOKABLE void retry(const QUuid &request);
    /// Lets the agent go on with an interrupted reply.
    Q_INVOKABLE void resumeInterrupted(const QUuid &reply);
    /// Refuses what the agent asks for, and tells it what to do instead. False when that is not possible now.
    Q_INVOKABLE bool redirect(const QUuid &approval, const QString &feedback);

    /// A message sent now interrupts the turn of its own chat.
    bool canSteer() const;

signals:
    void canSteerChanged();

private:
    bool isModelPaused() const;
    bool isOccupied() const;
    bool hasDraft() const;
    void sendWhenRead();
    void steer();
    void submitInProject(const Submission &submission);
    Task<> submitAfterCheck(Submission submission);

    LibraryState &m_library;
    WindowState &m_window;
    AccountState &m_account;
    ProviderPause &m_pause;
    Approvals &m_approvals;
    CurrentProject &m_project;
    Turn &m_turn;
    Composer &m_composer;
    Chats &m_chats;
    Shipping &m_shipping;
    Requests &m_requests;
    Scope m_work;
};
