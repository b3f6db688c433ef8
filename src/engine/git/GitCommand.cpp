#include "engine/git/GitCommand.h"

#include "base/Characters.h"
#include "base/Problem.h"
#include "platform/Sandbox.h"

#include <QDir>
#include <QRegularExpression>

#include <unistd.h>

using namespace Qt::StringLiterals;

// Hooks and filters inherit it, so it differs from a terminal's only where it must.
static QByteArrayList environmentOfGit(const QByteArray &folder)
{
    // It would overrule LC_MESSAGES.
    const QByteArray locale = qgetenv("LC_ALL");
    const auto isReplaced = [&](const QByteArray &entry) {
        return entry.startsWith("GIT_") || entry.startsWith("PATH=") || entry.startsWith("PWD=") ||
               entry.startsWith("LC_MESSAGES=") ||
               (!locale.isEmpty() && (entry.startsWith("LC_") || entry.startsWith("LANG=")));
    };
    QByteArrayList environment;
    for (char **variable = environ; *variable; ++variable) {
        const QByteArray entry(*variable);
        if (!isReplaced(entry))
            environment += entry;
    }
    if (!locale.isEmpty())
        environment += "LANG=" + locale;
    // We read git's sentences.
    environment += "LC_MESSAGES=C";
    const QByteArray path = qEnvironmentVariableIsEmpty("PATH") ? "/usr/bin:/bin"_ba : qgetenv("PATH");
    environment += "PATH=" + path + ":/usr/local/bin";
    // Where a hook that is no shell script may look for the project.
    environment += "PWD=" + folder;
    environment += "GIT_TERMINAL_PROMPT=0";
    // Without it git asks for a password through the desktop's SSH_ASKPASS.
    environment += "GIT_ASKPASS=";
    // Without the last option it waits two hours for a connection that has died.
    environment += "GIT_SSH_COMMAND=/usr/bin/ssh -o BatchMode=yes -o ConnectTimeout=15 -o ServerAliveInterval=30";
    return environment;
}

// Not by settings: the repository's own could allow one more, and name the program that speaks it. Older versions of
// git also know no other way to keep a partial clone from fetching.
static QByteArray protocolsFor(const GitArguments &arguments, GitCommand::Programs programs)
{
    using Programs = GitCommand::Programs;
    if (programs != Programs::allButHooks) {
        // From RemoteLocation::options(). Only where that is HTTPS, the repository's settings for it are checked.
        for (const QByteArray own : {"file", "https", "ssh"}) {
            if (arguments.contains("protocol." + own + ".allow=always"))
                return programs == Programs::all ? "file:https:ssh" : own;
        }
    }
    // As in a terminal, for a hook that pushes to a backup, and for whatever remote a partial clone has.
    const bool runsAll = programs == Programs::all || programs == Programs::allButHooks;
    return runsAll ? "file:git:http:https:ssh" : "none";
}

static Program programOfGit(const QString &folder, const GitArguments &arguments, GitCommand::Programs programs,
    const QString &index, GitCommand::Search search)
{
    using Programs = GitCommand::Programs;
    const bool runsAll = programs == Programs::all || programs == Programs::allButHooks;
    Program git{"/usr/bin/git"};
    // Both keep git from programs that the agent may have named, also where a hook enters a folder that poses as a
    // repository.
    GitArguments settings = gitArguments("-c", "core.fsmonitor=false", "-c", "safe.bareRepository=explicit");
    // Hooks would inherit the rest, and what runs them names no path and prints no patch. The first two settings are
    // again for the agent's programs. Without the last two, an empty line of a patch can lack its sign, and the first
    // commit its patch.
    if (programs != Programs::all)
        settings += gitArguments("--literal-pathspecs", "-c", "core.hooksPath=/dev/null", "-c", "diff.submodule=short",
            "-c", "diff.suppressBlankEmpty=false", "-c", "log.showRoot=true");
    // Else a power cut can leave empty objects and references, which git can't read. What is staged the sandbox saves.
    if (programs != Programs::filters)
        settings += gitArguments("-c", "core.fsync=all", "-c", "core.fsyncMethod=batch");
    // A fetch tidies up afterwards, and newer versions of git then run `gc.recentObjectsHook`. The list of its graphs
    // can be a link, and git replaces the file behind it.
    if (!runsAll)
        settings += gitArguments("-c", "maintenance.auto=false", "-c", "fetch.writeCommitGraph=false");
    git.arguments = gitArguments(settings, arguments);
    git.environment = environmentOfGit(QFile::encodeName(folder));
    // In a partial clone git fetches a missing object by itself, and the repository names the program for that. A log
    // of references can be a link to a file that a shell runs, and the repository would choose the other three words in
    // it.
    if (!runsAll)
        git.environment +=
            {"GIT_NO_LAZY_FETCH=1", "GIT_COMMITTER_NAME=git", "GIT_COMMITTER_EMAIL=git", "GIT_REFLOG_ACTION=fetch"};
    git.environment += "GIT_ALLOW_PROTOCOL=" + protocolsFor(arguments, programs);
    // For each file it would grow its heap and give that back to the system, which takes a third of its time.
    if (arguments.startsWith("update-index"))
        git.environment += "MALLOC_TOP_PAD_=1048576";
    if (!index.isEmpty())
        git.environment += "GIT_INDEX_FILE=" + QFile::encodeName(index);
    if (search == GitCommand::Search::folderOnly)
        git.environment += "GIT_CEILING_DIRECTORIES=" + QFile::encodeName(QDir::cleanPath(folder + "/.."_L1));
    if (programs == Programs::filters)
        return Sandbox::walledGit(git, folder);
    if (programs == Programs::allButHooks)
        return Sandbox::confinedGit(git, folder);
    // Git enters the folder itself: on a mount that hangs, starting it there would hold up the window.
    git.arguments = gitArguments("-C", QFile::encodeName(folder), git.arguments);
    return git;
}

GitCommand::GitCommand(const QString &folder, const GitArguments &arguments, Programs programs, RunOptions options,
    const QString &index, Search search)
    : m_isChanging(options.mustFinish)
    // What only reads must not hold up what writes, not even to note what it has read.
    , m_run(programOfGit(folder, options.mustFinish ? arguments : gitArguments("--no-optional-locks", arguments),
                programs, index, search),
          std::move(options))
{
    // With an empty one git would stay where it was started.
    Q_ASSERT(!folder.isEmpty());
}

Task<QByteArray> GitCommand::output(int highestStatus)
{
    ProgramResult result = co_await m_run.result();
    if (!result.end.wasStarted)
        throw Problem(u"Git could not be started."_s);
    m_wasCut = result.wasCut;
    if (m_wasCut || (!result.end.signal && result.end.exitCode <= highestStatus))
        co_return std::move(result.output);

    // Git leaves there what a hook has to say before a push. Of what only reads, it is data.
    QString sentence = redacted(m_isChanging ? QByteArray(result.output + result.errors) : result.errors);
    if (sentence.isEmpty())
        sentence = u"Git exited with status %1."_s.arg(result.end.signal ? result.end.signal : result.end.exitCode);
    if (result.errors.contains("could not read Username"))
        sentence += "\nSet up a Git credential helper for this address, or use its SSH address."_L1;
    if (result.errors.contains("Please tell me who you are"))
        sentence = u"Git needs your name and email for a commit. Enter them in the Git panel, then commit again."_s;
    if (result.errors.contains("lazy fetching disabled"))
        sentence =
            u"This clone lacks some of the files. If you trust the repository, fetch them with Git in a terminal."_s;
    throw Problem(sentence);
}

QString GitCommand::redacted(const QByteArray &errors)
{
    static const QRegularExpression login(uR"((?i)(https?://)[^\s/]+@)"_s);
    static const QRegularExpression token(u"(?:gh[pousr]_|github_pat_)[A-Za-z0-9_]+"_s);
    const QString text = QString::fromUtf8(errors).replace(login, uR"(\1)"_s).replace(token, u"[redacted]"_s);
    const QString all = text.trimmed();
    // The reason mostly stands at the end.
    return Characters::areMoreThan(1500, all) ? Characters::first(497, all) + u"\n…\n"_s + Characters::last(1000, all)
                                              : all;
}

QByteArray patchOfFirstFile(const QByteArray &patch)
{
    // A file that became a link has two parts, with the same first line.
    const QByteArrayView header = QByteArrayView(patch).first(std::max<qsizetype>(patch.indexOf('\n'), 0));
    for (qsizetype end = 0; (end = patch.indexOf("\ndiff --", end)) >= 0; ++end) {
        if (!QByteArrayView(patch).sliced(end + 1).startsWith(header))
            return patch.first(end + 1);
    }
    return patch;
}

QByteArrayList splitOutput(const QByteArray &output, char separator)
{
    QByteArrayList pieces = output.split(separator);
    pieces.removeIf([](const QByteArray &piece) { return piece.isEmpty(); });
    return pieces;
}
