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
#include <QRegularExpression>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

// Of its commands, in the sandbox.
static const QString commandsHome = u"/home"_s;
static const QString libraries = u"/libraries"_s;
// The whole text of long outputs. The agent tells its model where to look.
static const QString longOutputs = u"/data/opencode/tool-output"_s;

// The agent's HOME and TMPDIR.
static std::shared_ptr<ScratchFolder> newScratchFolder(Access access)
{
    auto scratch = std::make_shared<ScratchFolder>();
    const QDir folder(scratch->path());
    for (const QString &inner : {u"/tools/system"_s, commandsHome, libraries, longOutputs})
        folder.mkpath(scratch->path() + inner);
    // The agent looks for these among the tools. They can lie anywhere on our own PATH, which it doesn't know.
    for (const QString &name : {u"git"_s, u"rg"_s}) {
        const QString program = QStandardPaths::findExecutable(name);
        if (program.isEmpty())
            continue;
        if (access == Access::full && name == u"git"_s) {
            QFile::link(program, folder.filePath(u"tools/git"_s));
            continue;
        }
        // A script of ours stands in for it, and finds the real one in tools/system.
        QFile::link(program, folder.filePath(u"tools/system/"_s + name));
        QFile::link(Resources::file(u"tools/brindlark-"_s + name), folder.filePath(u"tools/"_s + name));
    }
    // Without a network a new project has no other way to run TypeScript.
    QFile::link(
        Resources::file(u"tools/node_modules/@esbuild/linux-x64/bin/esbuild"_s), folder.filePath(u"tools/esbuild"_s));
    folder.mkpath(u"config/opencode"_s);
    QFile(folder.filePath(u"config/opencode/.gitignore"_s)).open(QFile::WriteOnly);
    // Its list of all models that exist. Without this one the agent reads its own, which doubles the time to the first
    // answer. It needs none, because the configuration describes our model.
    folder.mkpath(u"cache/opencode"_s);
    QFile models(folder.filePath(u"cache/opencode/models.json"_s));
    models.open(QFile::WriteOnly);
    models.write("{}");
    return scratch;
}

// The agent percent-decodes its folder's path once too often, and would work in "my site" instead of "my%20site". It
// leaves a path alone that can't be decoded.
static bool isMisreadAsAddress(const QString &folder)
{
    static const QRegularExpression loosePercent(u"%(?![0-9a-fA-F]{2})"_s);
    return folder.contains(u'%') && !folder.contains(loosePercent) &&
           QByteArray::fromPercentEncoding(folder.toUtf8()).isValidUtf8();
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
    if (isMisreadAsAddress(m_folder))
        throw Problem(u"OpenCode can’t work in a folder whose path contains a code like %20. "
                      "Rename it or choose a different folder."_s);
    if (m_access != Access::full)
        co_await Sandbox::check();
    m_scratch = co_await inBackground(&newScratchFolder, m_access);
    m_permissions = std::make_unique<WorkerPermissions>(m_http, m_folder);
    // Where the agent can write its settings, it fetches a package for them from the network at each start.
    QFile::setPermissions(m_scratch->path() + u"/config/opencode"_s, QFile::ReadOwner | QFile::ExeOwner);

    const auto reader = std::make_shared<AgentReader>(m_folder);
    connect(reader.get(), &AgentReader::arrived, this, &AgentProcess::arrived, Qt::QueuedConnection);
    connect(reader.get(), &AgentReader::flooded, this, &AgentProcess::ended, Qt::QueuedConnection);
    // Its standard error is full of traces for things that don't matter.
    m_process = std::make_unique<ChildProcess>(
        inSandbox(executable, start), [reader](const QByteArray &bytes) { reader->read(bytes); });
    m_scratch->handOver();
    connect(m_process.get(), &ChildProcess::ended, this, &AgentProcess::ended);
    connect(m_process.get(), &ChildProcess::writeFailed, this, &AgentProcess::writeFailed);
}

Program AgentProcess::inSandbox(const QString &executable, const AgentStart &start) const
{
    const QString scratch = m_scratch->path();
    // The second folder has our own commands.
    const QStringList tools{scratch + u"/tools"_s, QFileInfo(Resources::file(u"tools/brindlark-preview"_s)).path()};
    const AgentEnvironment environment{
        .project = m_folder,
        .scratch = scratch,
        .tools = tools,
        .access = m_access,
        .commandPort = start.commandPort,
        .commandKey = start.commandKey,
        .serverPassword = m_permissions->password(),
        .configuration = AgentConfig::document(start.relayPort, start.relayKey, m_access,
            {scratch + commandsHome, scratch + longOutputs}, start.instructions.text()),
    };
    Program agent{QFile::encodeName(executable)};
    // Everybody on this computer can read the arguments, and which ports are open. The password is no argument.
    agent.arguments = {"acp", "--hostname", m_permissions->address().toString().toLatin1(), "--port",
        QByteArray::number(m_permissions->port())};
    agent.environment = environment.variables();
    // Not the project, whose path each conversation gets: the agent's runtime looks for modules in its working folder
    // and above, and runs what it finds. Only root writes in this one.
    agent.folder = "/run";
    if (m_access == Access::full)
        return Sandbox::open(agent, scratch);
    const QStringList readOnly =
        QStringList{executable, Resources::file(u"agent/plugin.mjs"_s), scratch + u"/config"_s} + tools;
    return Sandbox::walled(agent, {.project = m_folder,
                                      .scratch = scratch,
                                      .readOnly = readOnly,
                                      .removesScratch = true,
                                      .commands = scratch + commandsHome,
                                      .shown = {scratch + longOutputs}});
}

void AgentProcess::write(QJsonObject message)
{
    message[u"jsonrpc"] = u"2.0"_s;
    m_process->write(QJsonDocument(message).toJson(QJsonDocument::Compact) + '\n');
}

void AgentProcess::setAsking(bool isAsking)
{
    if (!m_scratch)
        return;
    // Our plugin looks for it. In the sandbox nobody can write there.
    QFile unasked(m_scratch->path() + u"/config/unasked"_s);
    if (isAsking)
        unasked.remove();
    else
        unasked.open(QFile::WriteOnly);
}

void AgentProcess::keepLibraries()
{
    const QDir folder(m_scratch->path() + libraries);
    const auto close = [](const QString &path) { QFile::setPermissions(path, QFile::ReadOwner | QFile::ExeOwner); };
    for (const QString &name : folder.entryList(QDir::Files | QDir::Hidden))
        close(folder.filePath(name));
    close(folder.path());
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
