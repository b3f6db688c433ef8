#pragma once

#include "base/Scope.h"
#include "engine/library/ThreadInfo.h"

class AccountState;
class Approvals;
class Chats;
class Composer;
class CurrentProject;
class LibraryState;
class ProjectGuard;
class RightPane;
class Shipping;
class Turn;
class TurnLaunch;
class WindowState;

/// What is sent. Without anything in here it is the content of the composer.
struct Submission
{
    /// The failed request that is sent again.
    QUuid retried = {};
    /// A text that the composer does not hold.
    QString suggestion = {};
    /// The reply that goes on.
    QUuid resumed = {};
    /// The turn before was interrupted by this.
    bool isSteering = false;
};

/// Writes a request into its chat and has it answered.
class Requests
{
public:
    Requests(LibraryState &library, WindowState &window, AccountState &account, Approvals &approvals,
        CurrentProject &project, Turn &turn, Composer &composer, RightPane &pane, Chats &chats, ProjectGuard &guard,
        Shipping &shipping, TurnLaunch &launch);

    /// Says in a notice why it is not possible now.
    void submit(const Submission &submission);

private:
    struct Message
    {
        QString text;
        QList<Source> sources;
        std::optional<Line::LocalReference> reference;
    };

    Task<> openAndSubmit(Submission submission);
    bool canBegin(const Submission &submission) const;
    bool isProjectReady();
    void write(const Submission &submission);
    QString textOf(const Submission &submission) const;
    Message messageOf(const Submission &submission) const;
    QString promptOf(const Submission &submission, const Message &message) const;
    bool staysInComposer(const Submission &submission, const Message &message) const;
    void addRequest(const Message &message);

    LibraryState &m_library;
    WindowState &m_window;
    AccountState &m_account;
    Approvals &m_approvals;
    CurrentProject &m_project;
    Turn &m_turn;
    Composer &m_composer;
    RightPane &m_pane;
    Chats &m_chats;
    ProjectGuard &m_guard;
    Shipping &m_shipping;
    TurnLaunch &m_launch;
    Scope m_work;
};
