#pragma once

#include "engine/agent/AgentProcess.h"
#include "engine/agent/AgentSpeech.h"
#include "engine/agent/AgentTimeouts.h"
#include "engine/agent/ApprovedEdits.h"
#include "engine/agent/EditBaselines.h"
#include "engine/agent/PermissionRequests.h"
#include "engine/agent/SilenceWatch.h"

/// One conversation with the coding agent: a process in the project's folder, that answers one prompt after another.
///
/// It tells everything by signals, on the main thread. After stop() or failed() there are no more, and it is destroyed
/// with deleteLater().
class Agent : public QObject, private ProblemListener
{
    Q_OBJECT

public:
    /// The folder is canonical. The Http outlives the agent.
    Agent(const QString &folder, Access access, Http &http, const AgentTimeouts &timeouts = {});
    /// Ends the process and all that it has started, however idle it is.
    ~Agent() override;

    Access access() const { return m_access; }
    /// False once it was stopped or has failed: then the next prompt needs another agent.
    bool isOpen() const { return m_isOpen; }
    /// The tool calls of the commands that run now.
    const QSet<QString> &activeCommands() const { return m_silence.activeCommands(); }

    /// Starts the process. Called once; what goes wrong is told by failed().
    void start(const AgentStart &start);
    /// Sends a prompt: the first one as soon as the agent is ready, each other after finished().
    void ask(const QString &prompt);
    /// Answers a request that came with permission(). False when no answer went out: the file of an edit has changed
    /// since the agent read it, and failed() follows.
    bool decide(const Approval &approval, bool yes);
    /// Refuses a request of an agent that asks nobody. It goes on with its work, which it does not after a "no" of the
    /// user.
    void refuse(const Approval &approval);
    /// The user has changed that in the midst of the agent's work.
    void setAsking(bool isAsking) { m_process.setAsking(isAsking); }
    /// The relay has passed on a question to the model or its answer: the agent works, though it says nothing.
    void noteModelActivity();
    /// The model has written a summary for the agent alone.
    void skipSummary(const QString &summary) { m_speech.skip(summary); }
    /// Ends the conversation because of something outside, such as the relay. Waits for files that are being checked.
    void fail(const QString &sentence);
    /// Ends the process and all that it has started, and returns at once. With full access and no prompt to answer only
    /// the agent ends: a server that it has started for the user goes on.
    void stop();

    /// Asked before a late decision takes effect: whether this is still the chat's project.
    std::function<bool()> projectValid;
    /// Whether the relay is waiting for the model. It hands on a reply only when that is whole, so the agent is silent
    /// meanwhile, however long the model writes.
    void setModelWait(const std::function<bool()> &isWaiting) { m_silence.isWaitingForModel = isWaiting; }

signals:
    /// A piece of the reply.
    void text(const QString &piece);
    /// Something is being done that is no tool call.
    void activity(const QString &title);
    /// A tool call begins. Some models give it the id of an earlier one.
    void toolBegan(const QString &id);
    /// There is more to say about a tool call. Its first title is the name of the tool.
    void tool(const QString &id, const QString &title, const ToolInput &input);
    /// The tool call has ended. A permission() of the same call that still waits has no meaning any more.
    void toolFailed(const QString &id, const QString &problem);
    void toolFinished(const QString &id);
    void saved(const SavedFile &file);
    /// The agent waits until decide() is called.
    void permission(const Approval &approval);
    /// The conversation is over, for the reason that the user reads.
    void failed(const QString &sentence);
    /// The prompt is answered and all files are checked.
    void finished();

private:
    void hear(const Problem &problem) override { fail(problem.sentence()); }

    Task<> begin(AgentStart start);
    void openConversation(qint64 request);
    void rehearse(const QString &session);
    Task<> limitStart();
    Task<> failLater(QString sentence);
    void noteProgress();
    void finishIfReady();

    void receive(const QList<AgentMessage> &messages);
    void take(const AgentAnswer &answer);
    void take(const AgentText &reply) { emit text(m_speech.take(reply)); }
    void take(const ToolUpdate &update);
    void take(const PermissionRequest &request);
    void take(const WriteRequest &request);
    void take(const UnknownRequest &request);
    void take(const SignOfLife &) {}

    const QString m_folder;
    const Access m_access;
    const AgentTimeouts m_timeouts;
    bool m_isOpen = true;
    QString m_relayKey;
    /// Waits until the agent is ready for it.
    QString m_firstPrompt;
    /// Given by the agent when it is ready.
    QString m_session;
    /// A prompt is being answered.
    bool m_isSending = false;
    /// It was answered, but files may still be checked.
    bool m_isAnswered = false;
    /// Waits for the same.
    QString m_failure;
    ToolUpdate m_lastUpdate;
    AgentSpeech m_speech;

    AgentProcess m_process;
    PermissionRequests m_requests;
    EditBaselines m_baselines;
    ApprovedEdits m_edits;
    SilenceWatch m_silence;
    Scope m_work;
};
