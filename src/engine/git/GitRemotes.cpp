#include "engine/git/GitRepository.h"

#include "base/inBackground.h"
#include "base/tidyingAfterFailure.h"
#include "platform/Sandbox.h"

#include <QDir>

#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using Programs = GitCommand::Programs;

static void validateRemoteName(const QString &name)
{
    if (!RemoteLocation::isValidName(name))
        throw Problem(u"Enter a remote name such as origin."_s);
}

Task<RemoteLocation> GitRepository::destination(QString remote, bool pushing, QString seenAddress) const
{
    validateRemoteName(remote);
    co_await requireRoot();
    GitArguments lookup{"remote", "get-url", "--all"};
    if (pushing)
        lookup += "--push";
    const QByteArrayList addresses = splitOutput(co_await read(gitArguments(lookup, remote)), '\n');
    if (addresses.size() != 1)
        throw Problem(u"Choose a remote with one destination."_s);
    const RemoteLocation destination(QString::fromUtf8(addresses.first()));
    if (!seenAddress.isEmpty() && destination.location != seenAddress)
        throw Problem(u"The destination changed. Retry after reviewing the remote."_s);
    co_return destination;
}

Task<> GitRepository::requireCurrentBranch(QString branch) const
{
    const Problem changed(u"The active branch changed. Refresh and try again."_s);
    if (branch.isEmpty() || branch.startsWith(u'-'))
        throw changed;
    const QByteArray head = co_await read(gitArguments("symbolic-ref", "--quiet", "HEAD"));
    if (head.trimmed() != "refs/heads/" + branch.toUtf8())
        throw changed;
}

Task<> GitRepository::addRemote(QString name, QString url) const
{
    validateRemoteName(name);
    const RemoteLocation remote(url.trimmed());
    co_await requireRoot();
    co_await change(Programs::none, gitArguments("remote", "add", name, remote.location));
}

// Those that the repository names are left out: nobody has asked for them, and they would get to see passwords.
static GitArguments credentialHelpersOfUser(const QByteArray &settings)
{
    GitArguments arguments{"-c", "credential.helper="};
    // "global<null>credential.helper<line feed>store<null>"
    const QByteArrayList fields = settings.split('\0');
    for (qsizetype scope = 0; scope + 1 < fields.size(); scope += 2) {
        QByteArray setting = fields[scope + 1];
        if (const qsizetype value = setting.indexOf('\n'); value >= 0)
            setting[value] = '=';
        if (fields[scope] == "system" || fields[scope] == "global")
            arguments += {"-c", setting};
    }
    return arguments;
}

// A proxy without a check of its certificate sees the user's password, and `saveCookies` writes what a server sends
// into any file. An unknown setting could do as much. The output is "local<null>http.proxy<null>".
static void refuseForeignConnections(const QByteArray &settings)
{
    static const QByteArrayList harmless{"extraheader", "followredirects", "lowspeedlimit", "lowspeedtime",
        "maxrequests", "minsessions", "noepsv", "postbuffer", "useragent", "version"};
    const QByteArrayList fields = settings.split('\0');
    for (qsizetype scope = 0; scope + 1 < fields.size(); scope += 2) {
        // Without the address before it, which can be any text.
        const QByteArray name = fields[scope + 1].sliced(fields[scope + 1].lastIndexOf('.') + 1);
        const bool isOfRepository = fields[scope] == "local" || fields[scope] == "worktree";
        if (isOfRepository && !harmless.contains(name)) {
            throw Problem(
                u"This repository has its own “%1” for connections, which could give your password to others. "
                "If you trust it, move it to your own Git settings, or use Git in a terminal."_s.arg(
                    QString::fromLatin1(name)));
        }
    }
}

Task<GitArguments> GitRepository::optionsFor(RemoteLocation remote) const
{
    if (remote.takesPassword()) {
        // They could change the settings once these are checked.
        const QString project = co_await Sandbox::projectThatReaches(m_folder);
        if (!project.isEmpty()) {
            throw Problem(
                u"The agent's commands in “%1” could change this repository while Git sends your password. Quit "
                "Brindlark and open it again, then try once more."_s.arg(project));
        }
        const QByteArray connections = co_await read(gitArguments("config", "-z", "--show-scope", "--name-only",
                                                         "--get-regexp", "^(http[.]|remote[.].*[.]proxy[^.]*$)"),
            1);
        refuseForeignConnections(connections);
    }
    const QByteArray helpers =
        co_await read(gitArguments("config", "-z", "--show-scope", "--get-regexp", "^credential[.].*helper$"), 1);
    // Git asks the second for what a repository on this disk already has.
    co_return gitArguments(remote.options(), "-c", "core.alternateRefsCommand=true", credentialHelpersOfUser(helpers));
}

// The settings could name any program to answer in their place, on this computer or by SSH on another.
static const QByteArray ownUploadPack = "--upload-pack=git-upload-pack";
static const QByteArray ownReceivePack = "--receive-pack=git-receive-pack";

Task<> GitRepository::fetch(QString remote) const
{
    const RemoteLocation source = co_await destination(remote, false);
    const GitArguments options = co_await optionsFor(source);
    // Of a group with this name git would fetch each remote, with the program that its settings name. With `--stdin`,
    // where nothing comes, or a reference it refuses groups. FETCH_HEAD can be a link to a file that a shell runs, and
    // gets the names of the remote's branches.
    const GitArguments fetch{"fetch", ownUploadPack, "--no-recurse-submodules", "--no-write-fetch-head", "--stdin"};
    co_await change(Programs::none, gitArguments(options, fetch, remote));
}

Task<QByteArray> GitRepository::listRemote(RemoteLocation remote, QString reference) const
{
    const GitArguments options = co_await optionsFor(remote);
    co_return co_await read(
        gitArguments(options, "ls-remote", ownUploadPack, "--refs", "--", remote.location, reference));
}

Task<> GitRepository::pull(QString remote, QString branch, QString seenAddress) const
{
    const RemoteLocation source = co_await destination(remote, false, seenAddress);
    co_await requireCurrentBranch(branch);
    const QString reference = "refs/heads/"_L1 + branch;
    const GitArguments options = co_await optionsFor(source);
    // Not `pull`, whose second step has to follow no link.
    const QByteArray before = co_await head();
    co_await change(
        Programs::none, gitArguments(options, "fetch", ownUploadPack, "--no-recurse-submodules", remote, reference));
    co_await change(
        Programs::allButHooks, gitArguments(options, "merge", "--quiet", "--ff-only", "--no-autostash", "FETCH_HEAD"));
    const QByteArray after = co_await head();
    if (after != before)
        co_await runHook(gitArguments("post-merge", "--", "0"));
}

Task<> GitRepository::send(QString remote, RemoteLocation target, QString refspec, bool setsUpstream) const
{
    // A mirror would refuse to be sent one branch alone.
    const GitArguments options = gitArguments(
        "--no-replace-objects", co_await optionsFor(target), "-c", u"remote.%1.mirror=false"_s.arg(remote));
    GitArguments push{"push", ownReceivePack, "--no-follow-tags", "--recurse-submodules=no"};
    if (setsUpstream)
        push += "--set-upstream";
    co_await change(Programs::all, gitArguments(options, push, remote, refspec));
}

Task<> GitRepository::push(QString remote, QString branch, QString seenAddress) const
{
    const RemoteLocation target = co_await destination(remote, true, seenAddress);
    co_await requireCurrentBranch(branch);
    const QString refspec = u"refs/heads/%1:refs/heads/%1"_s.arg(branch);
    co_await send(remote, target, refspec, true);
}

Task<QUrl> GitRepository::pullRequestURL(QString remote, QString branch) const
{
    const RemoteLocation target = co_await destination(remote, true);
    co_await requireCurrentBranch(branch);
    co_return target.comparisonPage(branch);
}

static void makeCloneFolder(const QByteArray &path)
{
    const bool isAbsolute = path.startsWith('/');
    if (isAbsolute && mkdir(path.constData(), 0777) == 0)
        return;
    throw Problem(!isAbsolute || errno == EEXIST ? u"Choose a new folder for the clone."_s : qt_error_string(errno));
}

static void removeIfEmpty(const QByteArray &folder)
{
    rmdir(folder.constData());
}

Task<> GitRepository::fill(RemoteLocation source) const
{
    // They could add hooks to it before it is complete.
    const QString project = co_await Sandbox::projectThatReaches(m_folder);
    if (!project.isEmpty()) {
        throw Problem(
            u"The agent's commands in “%1” could change this folder meanwhile. Choose one elsewhere."_s.arg(project));
    }
    const GitArguments clone{"clone", "--no-checkout", "--no-local", "--no-recurse-submodules", "--"};
    co_await change(Programs::all, gitArguments(source.options(), clone, source.location, "."));
    // The files only now: commands can have started meanwhile, and lead git out of the folder.
    const GitArguments files{"read-tree", "-m", "-u", "--no-recurse-submodules", "HEAD"};
    const QByteArray commit = co_await head();
    if (!commit.isEmpty())
        co_await checkOut(gitArguments(source.options(), files), QByteArray());
}

Task<> GitRepository::clone(QString address, QString destination)
{
    const RemoteLocation source(address.trimmed());
    const QByteArray folder = QFile::encodeName(destination);
    co_await inBackground(&makeCloneFolder, folder);

    const GitRepository repository(destination);
    co_await tidyingAfterFailure(repository.fill(source), inBackground(&removeIfEmpty, folder));
}
