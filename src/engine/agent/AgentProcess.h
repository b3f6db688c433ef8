#pragma once

#include "base/Task.h"
#include "engine/agent/Access.h"
#include "engine/agent/AgentMessage.h"
#include "engine/agent/AgentStart.h"
#include "engine/agent/WorkerPermissions.h"
#include "platform/ChildProcess.h"

#include <QObject>

class QJsonObject;
class ScratchFolder;

/// The agent as a process: what it is started with, what it is told and what it says, one message a line.
///
/// Until start() has come to its end nothing runs, and dropping that task leaves nothing behind.
class AgentProcess : public QObject
{
    Q_OBJECT

public:
    /// The folder is canonical. The Http outlives this.
    AgentProcess(const QString &folder, Access access, Http &http);
    /// Ends the agent and all that it has started.
    ~AgentProcess() override;

    Task<> start(AgentStart start);
    void write(QJsonObject message);
    /// Ends the agent and returns at once. What it has started ends with it, or goes on if it runs with full access.
    void end(bool alone);

    /// Write-protects the libraries that the agent has unpacked and runs, which its edits could reach through a link in
    /// the project. It unpacks them before its first request.
    void keepLibraries();
    /// Whether the user wants to be asked, which can change while an agent works that was started to ask.
    void setAsking(bool isAsking);

    /// The agent's own list of requests. Only after start().
    const WorkerPermissions &permissions() const { return *m_permissions; }

signals:
    void arrived(const QList<AgentMessage> &messages);
    /// The agent has ended by itself, or its output can't be parsed.
    void ended();
    void writeFailed();

private:
    Program inSandbox(const QString &executable, const AgentStart &start) const;

    const QString m_folder;
    const Access m_access;
    Http &m_http;
    std::unique_ptr<WorkerPermissions> m_permissions;
    std::shared_ptr<ScratchFolder> m_scratch;
    std::unique_ptr<ChildProcess> m_process;
};
