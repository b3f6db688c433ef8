#include "engine/git/GitRepository.h"

#include "base/inBackground.h"
#include "base/Problem.h"

#include <QDir>
#include <QRegularExpression>
#include <QSet>

#include <sys/stat.h>

using namespace Qt::StringLiterals;
using Programs = GitCommand::Programs;

bool GitRepository::isValidPath(const QByteArray &path)
{
    return !path.contains('\0') && std::ranges::none_of(path.split('/'), [](const QByteArray &name) {
        return name.isEmpty() || name == "." || name == ".." || name.toLower() == ".git";
    });
}

void GitRepository::validate(const QByteArrayList &paths)
{
    if (paths.isEmpty() || !std::ranges::all_of(paths, &isValidPath))
        throw Problem(u"Select files inside the repository."_s);
}

bool GitRepository::holdsRepository(const QString &folder)
{
    const QFileInfo entry(folder + "/.git"_L1);
    const QDir::Filters everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    return entry.exists() && !(entry.isDir() && entry.isReadable() && QDir(entry.filePath()).isEmpty(everything));
}

Task<> GitRepository::change(GitCommand::Programs programs, GitArguments arguments, QByteArrayList paths) const
{
    const QByteArray input = paths.isEmpty() ? QByteArray() : QByteArray(paths.join('\0') + '\0');
    // Enough of what hooks print.
    static constexpr qsizetype keptEnds = 32 * 1024;
    using AtQuit = Program::WithoutOwner;
    // Half of a switch would leave the project between two branches. A check before a commit can have set the unstaged
    // changes aside, and puts them back when it is ended as in a terminal.
    const AtQuit atQuit = programs == Programs::allButHooks ? AtQuit::goesOn
                          : programs == Programs::all       ? AtQuit::isInterrupted
                                                            : AtQuit::isTerminated;
    GitCommand git(m_folder, arguments, programs,
        {.input = input, .keptEnds = keptEnds, .mustFinish = true, .atQuit = atQuit}, m_index);
    co_await git.output();
}

Task<> GitRepository::initialize() const
{
    const auto refuseSecondRepository = [](const QString &folder) {
        if (holdsRepository(folder))
            throw Problem(u"This folder already contains a Git repository."_s);
        for (QString parent = QFileInfo(QDir::cleanPath(folder)).path(); parent.size() > 1;
            parent = QFileInfo(parent).path()) {
            if (holdsRepository(parent))
                throw Problem(u"Open the parent repository to manage Git changes."_s);
        }
    };
    co_await inBackground(refuseSecondRepository, m_folder);
    // Git fills the sandbox's empty folder. Replacing that would lift its cover, and a running agent could write there.
    co_await change(Programs::none, gitArguments("init", "--initial-branch=main"));
    co_await requireRoot();
}

Task<> GitRepository::setIdentity(QString name, QString email) const
{
    static const QRegularExpression oneLine(uR"(\A[^\v<>]+\z)"_s);
    name = name.trimmed();
    email = email.trimmed();
    if (!name.contains(oneLine) || !email.contains(oneLine))
        throw Problem(u"Enter a name and email for this repository."_s);
    co_await requireRoot();
    co_await change(Programs::none, gitArguments("config", "--local", "user.name", name));
    co_await change(Programs::none, gitArguments("config", "--local", "user.email", email));
}

static GitArguments switchCommand()
{
    // Git runs in submodules to list the local changes, and to update them when `submodule.recurse` is set.
    return {"switch", "-q", "--no-recurse-submodules"};
}

Task<QByteArray> GitRepository::head() const
{
    const QByteArray commit = co_await read(gitArguments("rev-parse", "--quiet", "--verify", "HEAD"), 1);
    co_return commit.trimmed();
}

Task<> GitRepository::runHook(GitArguments hook) const
{
    co_await change(Programs::all, gitArguments("hook", "run", "--ignore-missing", hook));
}

Task<> GitRepository::checkOut(GitArguments command, QByteArray before) const
{
    co_await change(Programs::allButHooks, command);
    const QByteArray after = co_await head();
    if (after.isEmpty())
        co_return;
    if (before.isEmpty())
        before = QByteArray(after.size(), '0');
    co_await runHook(gitArguments("post-checkout", "--", before, after, "1"));
}

Task<> GitRepository::switchBranch(QString name, bool create) const
{
    if (name.isEmpty() || name.startsWith(u'-') || name.contains("@{"_L1))
        throw Problem(u"Enter a valid branch name."_s);
    co_await requireRoot();
    co_await read(gitArguments("check-ref-format", "--branch", name));
    const GitArguments command = gitArguments(switchCommand(), create ? "-c" : "--no-guess", name);
    const QByteArray before = co_await head();
    co_await checkOut(command, before);
}

Task<> GitRepository::trackBranch(QString remoteBranch) const
{
    const GitSnapshot now = co_await snapshot();
    if (!now.remoteBranches.contains(remoteBranch) || !remoteBranch.contains(u'/'))
        throw Problem(u"Fetch this branch before switching."_s);
    const QString name = remoteBranch.section(u'/', 1);
    if (now.branches.contains(name))
        throw Problem(u"A local branch already exists. Select %1 from the branch menu."_s.arg(name));
    co_await read(gitArguments("check-ref-format", "--branch", name));
    const QString reference = "refs/remotes/"_L1 + remoteBranch;
    const QByteArray before = co_await head();
    co_await checkOut(gitArguments(switchCommand(), "--track", "-c", name, reference), before);
}

static bool isBeyondLink(const QByteArray &folder, const QByteArray &path, QHash<QByteArray, bool> &known)
{
    const qsizetype end = path.lastIndexOf('/');
    if (end < 0)
        return false;
    const QByteArray parent = path.first(end);
    if (const auto found = known.constFind(parent); found != known.cend())
        return *found;
    struct stat status;
    const bool isLink = lstat((folder + '/' + parent).constData(), &status) == 0 && S_ISLNK(status.st_mode);
    return known[parent] = isLink || isBeyondLink(folder, parent, known);
}

// The files of a folder that a link has replaced.
static QByteArrayList beyondLinks(const QString &folder, const QByteArrayList &paths)
{
    QHash<QByteArray, bool> known;
    QByteArrayList found;
    std::ranges::copy_if(paths, std::back_inserter(found),
        [&, root = QFile::encodeName(folder)](const QByteArray &path) { return isBeyondLink(root, path, known); });
    return found;
}

Task<> GitRepository::stage(QByteArrayList paths) const
{
    validate(paths);
    co_await requireRoot();
    // Git looks for them behind the link, and refuses the whole list.
    const QByteArrayList gone = co_await inBackground(&beyondLinks, m_folder, paths);
    if (!gone.isEmpty()) {
        co_await change(Programs::filters, gitArguments("update-index", "--force-remove", "-z", "--stdin"), gone);
        paths.removeIf(
            [beyond = QSet(gone.begin(), gone.end())](const QByteArray &path) { return beyond.contains(path); });
        if (paths.isEmpty())
            co_return;
    }
    // Not `add`, which runs git in submodules and compares every path with every other.
    co_await change(
        Programs::filters, gitArguments("update-index", "--add", "--remove", "--replace", "-z", "--stdin"), paths);
}

static bool namesAll(const QByteArrayList &paths, const QByteArray &listing)
{
    const QSet<QByteArray> named(paths.begin(), paths.end());
    return std::ranges::all_of(
        splitOutput(listing, '\0'), [&](const QByteArray &path) { return named.contains(path); });
}

Task<> GitRepository::unstage(QByteArrayList paths) const
{
    validate(paths);
    co_await requireRoot();
    GitCommand staged(
        m_folder, gitArguments("diff", "--cached", patchOptions(), "--ita-visible-in-index", "--name-only", "-z"));
    const bool isEverything = co_await inBackground(&namesAll, paths, co_await staged.output());
    // A list of 60,000 paths takes git a minute. With no path at all, it would forget a merge in progress.
    if (isEverything)
        co_await change(Programs::filters, gitArguments("reset", "-q", "--", "."));
    else
        co_await change(
            Programs::filters, gitArguments("reset", "-q", "--pathspec-from-file=-", "--pathspec-file-nul"), paths);
}

Task<> GitRepository::commit(QString message, std::optional<GitSnapshot> reviewed) const
{
    if (reviewed) {
        const GitSnapshot now = co_await snapshot();
        if (!now.wouldCommitTheSame(*reviewed))
            throw Problem(u"The branch or staged files changed. Review the refreshed diff before committing."_s);
    }
    message = message.trimmed();
    if (message.isEmpty())
        throw Problem(u"Enter a commit message."_s);
    co_await requireRoot();
    co_await change(Programs::all, gitArguments("commit", "-m", message));
}
