#pragma once

#include "base/Date.h"
#include "engine/library/ProjectPermission.h"
#include "engine/turn/ReplyWriter.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class Agent;
class ApprovalState;
class ComputerUse;
class CurrentProject;
class LibraryState;
class Relay;
struct Library;
struct ThreadInfo;

/// The one turn that can run at a time: whose it is, how far it is, and how it is stopped.
class Turn : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString status READ status NOTIFY statusChanged)
    Q_PROPERTY(bool isRunning READ isRunning NOTIFY statusChanged)
    Q_PROPERTY(QVariant workingID READ workingID NOTIFY statusChanged)
    Q_PROPERTY(bool inBackground READ inBackground NOTIFY inBackgroundChanged)

public:
    Turn(LibraryState &library, CurrentProject &project, ApprovalState &approvals, ComputerUse &computer);
    ~Turn() override;

    /// What the user reads about the running turn. Empty while none runs.
    QString status() const { return m_status; }
    void setStatus(const QString &status) { m_status = status; }
    bool isRunning() const { return !status().isEmpty(); }

    /// Changes when a turn begins and when it is stopped: work that was begun for another one is of no use any more.
    QUuid run() const { return m_run; }

    /// The chat that is being answered, else the one on the screen. Null when there is neither.
    const ThreadInfo *workingChat() const;
    ThreadInfo *changeWorkingChat();
    /// The last line of that chat, if it is a reply.
    const Line *reply() const;
    Line *changeReply();
    /// The turn that runs belongs to a chat that isn't on the screen.
    bool inBackground() const;

    /// Answers the last request of a chat.
    void begin(const QUuid &chat, const QString &status);
    /// Ends an answered turn. The agent stays for the chat's next request.
    void finish();
    /// Ends the turn, or the agent that a chat keeps for its next one. It may be called at any time.
    void stop();
    /// The same because the user wants it, which the reply then tells.
    Q_INVOKABLE void interrupt();
    /// The same because the program ends, which the chat then tells.
    void endWithProgram();

    /// The agent of this turn. The chat's next turn can go on with it.
    Agent *agent() const { return m_agent; }
    /// Through it the agent reaches its model and our tools.
    Relay *activeRelay() const { return m_relay; }
    /// Takes ownership of both, and stops the former ones.
    void setAgent(Agent *agent, Relay *relay);
    /// Ends the agent that a chat keeps for its next turn. Unlike stop() it leaves alone what the user has allowed for
    /// the next message.
    void endAgent() { setAgent(nullptr, nullptr); }

    /// Puts what the agent does into the reply.
    ReplyWriter writer;
    /// Adds to the list of what the reply has done.
    void record(const QString &action);
    void markTool(const QString &callID, Line::Step::Outcome outcome);

    /// The chat that is being answered.
    QUuid workingID() const { return m_workingID; }
    Date started() const { return m_started; }
    /// Nobody has asked for this turn: it came at its set time.
    bool scheduledRun() const { return m_scheduledRun; }
    void setScheduledRun(bool isScheduled) { m_scheduledRun = isScheduled; }
    /// Whether the turn may still ask for anything. A refusal ends the agent's work, but what it had already been about
    /// to ask still arrives.
    bool takesRequests() const { return isRunning() && !m_isRefused; }
    void noteRefusal() { m_isRefused = true; }
    /// The project as it was when the turn began, or when the user last changed what is allowed there.
    const std::optional<ProjectPermission> &runProject() const { return m_runProject; }
    void setRunProject(const std::optional<ProjectPermission> &project) { m_runProject = project; }

signals:
    void statusChanged();
    void inBackgroundChanged();
    /// Whatever was on its way for the turn has no use any more.
    void stopped();

private:
    void noteEndOfProgram(Library &library) const;
    void withdrawRequests();
    void removeEmptyReply();
    void becomeIdle();

    LibraryState &m_library;
    CurrentProject &m_project;
    ApprovalState &m_approvals;
    ComputerUse &m_computer;
    Q_OBJECT_BINDABLE_PROPERTY(Turn, QString, m_status, &Turn::statusChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(Turn, bool, m_scheduledRun, false, &Turn::statusChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(Turn, bool, m_isRefused, false, &Turn::statusChanged)
    QUuid m_workingID;
    Date m_started = Date::now();
    std::optional<ProjectPermission> m_runProject;
    QUuid m_run = QUuid::createUuid();
    Agent *m_agent = nullptr;
    Relay *m_relay = nullptr;
};
