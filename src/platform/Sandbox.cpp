#include "platform/Sandbox.h"

#include "base/Problem.h"
#include "base/Signal.h"
#include "platform/ProgramRun.h"
#include "platform/Resources.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static Program launcher(const QList<QByteArray> &arguments)
{
    return {QFile::encodeName(Resources::helper(u"sandbox/brindlark-sandbox"_s)), arguments};
}

static Program around(const Program &program, QList<QByteArray> options)
{
    Program sandbox = launcher(options + QList<QByteArray>{"--lifeline", "--", program.path} + program.arguments);
    sandbox.environment = program.environment;
    sandbox.folder = program.folder;
    sandbox.hasLifeline = true;
    return sandbox;
}

Program Sandbox::walled(const Program &program, const Places &places)
{
    QList<QByteArray> options = {
        "walled", "--project", QFile::encodeName(places.project), "--scratch", QFile::encodeName(places.scratch)};
    for (const QString &path : places.readOnly)
        options += {"--read-only", QFile::encodeName(path)};
    if (!places.commands.isEmpty())
        options += {"--commands", QFile::encodeName(places.commands)};
    for (const QString &path : places.shown)
        options += {"--shown", QFile::encodeName(path)};
    if (places.removesScratch)
        options += "--remove-scratch";
    return around(program, options);
}

Program Sandbox::open(const Program &program, const QString &scratch, bool removesScratch)
{
    QList<QByteArray> options = {"open", "--scratch", QFile::encodeName(scratch)};
    if (removesScratch)
        options += "--remove-scratch";
    return around(program, options);
}

static Program aroundGit(const Program &git, const QString &folder, const QByteArray &command)
{
    Program sandbox = launcher({command, "--project", QFile::encodeName(folder), "--", git.path});
    sandbox.arguments += git.arguments;
    sandbox.environment = git.environment;
    return sandbox;
}

Program Sandbox::walledGit(const Program &git, const QString &folder)
{
    return aroundGit(git, folder, "git");
}

Program Sandbox::confinedGit(const Program &git, const QString &folder)
{
    return aroundGit(git, folder, "confined");
}

Task<QString> Sandbox::projectThatReaches(QString folder)
{
    ProgramRun reach(launcher({"reach", "--project", QFile::encodeName(folder)}));
    const ProgramResult result = co_await reach.result();
    if (!result.end.isSuccess() && result.output.isEmpty())
        throw Problem(u"The agent's commands could change this repository, and nothing can tell whether they run."_s);
    co_return QFileInfo(QFile::decodeName(result.output)).fileName();
}

Task<> Sandbox::check()
{
    // What the system allows once, it goes on allowing.
    static bool isAllowed = false;
    if (isAllowed)
        co_return;
    // The thread that reads the answer can outlive this task.
    const auto reason = std::make_shared<QByteArray>();
    Program program = launcher({"check", "--lifeline"});
    program.hasLifeline = true;
    ChildProcess check(program, {}, [reason](const QByteArray &bytes) { *reason += bytes; });
    const auto end = co_await Signal(&check, &ChildProcess::ended, 10s);
    if (!end || !std::get<ProgramEnd>(*end).wasStarted)
        throw Problem(u"The sandbox for the agent could not be started. Reinstall Brindlark."_s);
    if (!std::get<ProgramEnd>(*end).isSuccess())
        throw Problem(QString::fromUtf8(*reason).section(u'\n', 0, 0));
    isAllowed = true;
}

Program Sandbox::tidying(const QStringList &projects)
{
    QList<QByteArray> arguments{"tidy", "--scratch-in", QFile::encodeName(QDir::tempPath())};
    for (const QString &project : projects)
        arguments += {"--project", QFile::encodeName(project)};
    return launcher(arguments);
}
