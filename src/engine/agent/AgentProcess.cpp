#include "engine/agent/AgentProcess.h"

#include "base/inBackground.h"
#include "engine/agent/AgentConfig.h"
#include "engine/agent/AgentEnvironment.h"
#include "engine/agent/AgentReader.h"
#include "platform/Resources.h"
#include "platform/Sandbox.h"
#include "platform/ScratchFolder.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

// The agent looks for these among the tools. They can lie anywhere on our own PATH, which it doesn't know.
static std::shared_ptr<ScratchFolder> newScratchFolder()
{
    auto scratch = std::make_shared<ScratchFolder>();
    const QDir tools(scratch->path() + u"/tools"_s);
    tools.mkpath(u"."_s);
    for (const QString &name : {u"git"_s, u"rg"_s}) {
        const QString program = QStandardPaths::findExecutable(name);
        if (!program.isEmpty())
            QFile::link(program, tools.filePath(name));
    }
    return scratch;
}

AgentProcess::AgentProcess(const QString &folder, Access access, Http &http)
    : m_folder(folder)
    , m_access(access)
    , m_http(http)
{
}

AgentProcess::~AgentProcess() = default;

Task<> AgentProcess::start(AgentStart start)
{
    const QString executable = Resources::file(u"agent/node_modules/opencode-linux-x64/bin/opencode"_s);
    if (!QFileInfo(executable).isExecutable())
        throw Problem(u"Use the packaged app to run OpenCode."_s);
    if (m_access != Access::full)
        co_await Sandbox::check();
    const std::shared_ptr<ScratchFolder> scratch = co_await inBackground(&newScratchFolder);
    const QString tools = scratch->path() + u"/tools"_s;
    // Ours, such as brindlark-preview.
    const QString commands = QFileInfo(Resources::file(u"tools/brindlark-preview"_s)).path();
    m_permissions = std::make_unique<WorkerPermissions>(m_http, m_folder);

    AgentEnvironment environment;
    environment.project = m_folder;
    environment.scratch = scratch->path();
    environment.tools = {tools, commands};
    environment.access = m_access;
    environment.relayPort = start.relayPort;
    environment.relayKey = start.relayKey;
    environment.serverPassword = m_permissions->password();
    environment.configuration =
        AgentConfig::document(start.relayPort, start.relayKey, m_access, start.instructions.text());

    Program agent{QFile::encodeName(executable)};
    agent.arguments = {"acp", "--hostname", "127.0.0.1", "--port", QByteArray::number(m_permissions->port())};
    agent.environment = environment.variables();
    agent.folder = QFile::encodeName(m_folder);
    const Sandbox::Places places{m_folder, scratch->path(), {executable, tools, commands}, true};

    const auto reader = std::make_shared<AgentReader>(m_folder);
    connect(reader.get(), &AgentReader::arrived, this, &AgentProcess::arrived, Qt::QueuedConnection);
    connect(reader.get(), &AgentReader::flooded, this, &AgentProcess::ended, Qt::QueuedConnection);
    m_scratch = scratch;
    m_scratch->handOver();
    // Its standard error is full of traces for things that don't matter.
    m_process = std::make_unique<ChildProcess>(
        m_access == Access::full ? Sandbox::open(agent, scratch->path()) : Sandbox::walled(agent, places),
        [reader](const QByteArray &bytes) { reader->read(bytes); });
    connect(m_process.get(), &ChildProcess::ended, this, &AgentProcess::ended);
}

void AgentProcess::write(QJsonObject message)
{
    message[u"jsonrpc"] = u"2.0"_s;
    m_process->write(QJsonDocument(message).toJson(QJsonDocument::Compact) + '\n');
}

void AgentProcess::end(bool alone)
{
    if (!m_process)
        return;
    if (alone)
        m_process->terminateAlone();
    else
        m_process->terminate();
}
