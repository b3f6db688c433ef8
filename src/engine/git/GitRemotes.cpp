#include "engine/git/GitRepository.h"

#include "base/inBackground.h"
#include "base/tidyingAfterFailure.h"

#include <QDir>

#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

static void validateRemoteName(const QString &name)
{
    if (!RemoteLocation::isValidName(name))
        throw Problem(u"Enter a remote name such as origin."_s);
}

Task<RemoteLocation> GitRepository::destination(QString remote, bool pushing) const
{
    validateRemoteName(remote);
    co_await requireRoot();
    GitArguments lookup{"remote", "get-url", "--all"};
    if (pushing)
        lookup += "--push";
    const QByteArrayList addresses = splitOutput(co_await read(gitArguments(lookup, remote)), '\n');
    if (addresses.size() != 1)
        throw Problem(u"Choose a remote with one destination."_s);
    co_return RemoteLocation(QString::fromUtf8(addresses.first()));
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
    co_await change(gitArguments("remote", "add", name, remote.location));
}

Task<> GitRepository::fetch(QString remote) const
{
    const RemoteLocation source = co_await destination(remote, false);
    co_await change(gitArguments(source.options(), "fetch", "--no-recurse-submodules", remote));
}

Task<> GitRepository::pull(QString remote, QString branch) const
{
    const RemoteLocation source = co_await destination(remote, false);
    co_await requireCurrentBranch(branch);
    const QString reference = "refs/heads/"_L1 + branch;
    co_await changeWithHooks(gitArguments(source.options(), "pull", "--ff-only", "--no-rebase", "--no-autostash",
        "--no-recurse-submodules", remote, reference));
}

Task<> GitRepository::push(QString remote, QString branch) const
{
    const RemoteLocation target = co_await destination(remote, true);
    co_await requireCurrentBranch(branch);
    const QString refspec = u"refs/heads/%1:refs/heads/%1"_s.arg(branch);
    co_await changeWithHooks(gitArguments(
        target.options(), "push", "--set-upstream", "--no-follow-tags", "--recurse-submodules=no", remote, refspec));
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

Task<> GitRepository::clone(QString address, QString destination)
{
    const RemoteLocation source(address.trimmed());
    const QByteArray folder = QFile::encodeName(destination);
    co_await inBackground(&makeCloneFolder, folder);

    const GitRepository parent(QDir::cleanPath(destination + "/.."_L1));
    const GitArguments clone =
        gitArguments(source.options(), "clone", "--no-local", "--no-recurse-submodules", "--", source.location, folder);
    co_await tidyingAfterFailure(parent.changeWithHooks(clone), inBackground(&removeIfEmpty, folder));
}
