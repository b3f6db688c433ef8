#pragma once

#include "engine/agent/Access.h"
#include "engine/agent/Approval.h"
#include "engine/agent/SavedFile.h"
#include "engine/agent/ToolInput.h"

#include <QObject>

#include <functional>
#include <memory>

/// What a conversation with the agent begins with.
struct AgentStart
{
    QString prompt;
    /// The context and the rules for the model, see AgentInstructions.
    QString instructions;
    /// Where the agent finds its model and its tools: the turn's relay, which runs already, and its key.
    quint16 relayPort = 0;
    QString relayKey;
};

/// One conversation with the coding agent: a process in the project's folder, that answers one prompt after another.
///
/// It tells everything by signals, on the main thread. After stop() or failed() there are no more, and it is let go
/// with deleteLater().
class Agent : public QObject
{
    Q_OBJECT

public:
    Agent(const QString &folder, Access access);
    /// Ends like stop().
    ~Agent() override;

    Access access() const { return m_access; }
    /// False once it was stopped or has failed: then the next prompt needs another agent.
    bool isOpen() const;

    /// Starts the process and sends the first prompt. Called once; what goes wrong is told by failed().
    void start(const AgentStart &start);
    /// Sends the next prompt, after finished().
    void ask(const QString &prompt);
    /// Answers a request that came with permission().
    void decide(const Approval &approval, bool yes);
    /// The relay has passed on a question to the model or its answer: the agent works, though it says nothing.
    void noteModelActivity();
    /// Ends the conversation because of something outside, such as the relay. Waits for files that are being checked.
    void fail(const QString &sentence);
    /// Ends the process and all that it has started, and returns at once.
    void stop();

    /// Asked before a late decision takes effect: whether this is still the chat's project.
    std::function<bool()> projectValid;

signals:
    /// A piece of the reply.
    void text(const QString &piece);
    /// Something is being done that is no tool call.
    void activity(const QString &title);
    /// A tool call begins, or there is more to say about it. Its first title is the name of the tool.
    void tool(const QString &id, const QString &title, const ToolInput &input);
    void toolFailed(const QString &id);
    void toolFinished(const QString &id);
    void saved(const SavedFile &file);
    /// The agent waits until decide() is called.
    void permission(const Approval &approval);
    /// The conversation is over, for the reason that the user reads.
    void failed(const QString &sentence);
    /// The prompt is answered and all files are checked.
    void finished();

private:
    const QString m_folder;
    const Access m_access;
};
