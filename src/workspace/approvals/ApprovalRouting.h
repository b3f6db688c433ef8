#pragma once

#include "engine/agent/Approval.h"

#include <QSet>

#include <functional>

struct Core;

/// Answers what the agent asks for, as far as that was allowed or forbidden before. The rest waits for the user.
class ApprovalRouting
{
public:
    explicit ApprovalRouting(Core &core);

    void route(const Approval &approval);
    /// Notes what was refused because nobody is asked about it.
    void noteBlocked(const QString &callID, const QString &title);
    /// The tool call has ended, so nobody waits for its answer any more.
    void forget(const QString &callID);

    /// Answers the agent and notes it in the reply.
    void allow(const Approval &approval, const QString &note);
    void refuse(const Approval &approval, const QString &note);
    /// Allows the waiting requests that pass the test.
    void approvePending(const std::function<bool(const Approval &)> &test);

    /// Nothing is asked in this project, by the turn that runs or would begin now: what the sandbox lets through may
    /// run.
    bool automaticRun(const QString &folder) const;
    bool allowsCommand(const Approval &approval) const;
    /// The SHA-256 of the commands that the user allows in the chat on the screen.
    QSet<QByteArray> allowedCommands() const;
    /// Edits are approved in all chats of the project on the screen.
    bool remembersProjectEdits() const;

private:
    bool approvesEdits(const QString &folder) const;

    Core &m_core;
};
