/*
 * Commits and pushes for the chat, with a search for credentials before either takes effect.
 * chatCommit() takes a snapshot, lets selectForCommit() choose the files and stages those that
 * need it. commitStaged() then scans the staged patch and commits the whole index or, through
 * commitPart(), a part of it. chatPush() compares the remote tip with the local commit, scans the
 * outgoing history, sends, and reads the tip again. The scans read the index or fixed commits, not
 * the files on the disk. A refusal is a thrown Problem.
 */
#include "engine/git/GitRepository.h"

#include "base/Cell.h"
#include "base/inBackground.h"
#include "base/tidyingAfterFailure.h"
#include "engine/git/Credentials.h"

#include <QFile>
#include <QSet>
#include <QTemporaryDir>

#include <filesystem>

using namespace Qt::StringLiterals;
using Programs = GitCommand::Programs;

static const QString credentialFound = u"A possible credential was detected. Review the changes before continuing."_s;

// Without --text, a line of .gitattributes could call any file binary and so hide it from the scan.
static const GitArguments scannedLines{"-U0", "--text"};

namespace {
/// The files that a chat commit takes.
struct CommitSelection
{
    QByteArrayList paths;
    QByteArrayList toStage;
    qsizetype skippedCount = 0;
    /// Nothing outside the selection is staged.
    bool isWholeIndex = true;
};

/// Runs a git command that prints a patch, and looks for credentials while that streams in.
class ScannedPatch
{
public:
    ScannedPatch(const QString &folder, const GitArguments &arguments, Credentials::Scan::Lines lines)
        : m_state(std::make_shared<State>(Credentials::Scan(lines)))
        , m_git(
              folder, arguments, GitCommand::Programs::filters, {.reader = [state = m_state](const QByteArray &piece) {
                  state->isEmpty = false;
                  state->scan.read(piece);
                  return !state->scan.hasFound();
              }})
    {
    }

    Task<> refuseCredentials()
    {
        co_await m_git.output();
        // The last line may lack a line feed, and then only finish() searches it, so the verdict
        // has to wait for this call.
        m_state->scan.finish();
        if (m_state->scan.hasFound())
            throw Problem(credentialFound);
    }
    /// After refuseCredentials().
    bool isEmpty() const { return m_state->isEmpty; }

private:
    struct State
    {
        Credentials::Scan scan;
        bool isEmpty = true;
    };

    std::shared_ptr<State> m_state;
    GitCommand m_git;
};
}

static QList<GitFile> requestedFiles(const GitSnapshot &snapshot, const std::optional<QStringList> &paths)
{
    QList<GitFile> files = snapshot.files;
    if (!paths) {
        files.removeIf([](const GitFile &file) { return file.isRepository(); });
        return files;
    }
    const QSet<QString> named(paths->begin(), paths->end());
    files.removeIf([&](const GitFile &file) { return !named.contains(file.path); });
    // One name that matches nothing refuses the whole request, so a misspelt path can't lead to a
    // commit of just the others. A path named twice counts once. An empty list passes here and
    // gives no files.
    QSet<QString> missing = named;
    for (const GitFile &file : files)
        missing.remove(file.path);
    if (!missing.isEmpty())
        throw Problem(u"Specify changed files by their exact project-relative paths."_s);
    return files;
}

static CommitSelection selectForCommit(const GitSnapshot &snapshot, const std::optional<QStringList> &paths)
{
    CommitSelection selection;
    QSet<QByteArray> selected, skipped;
    QString partlyStaged;
    for (const GitFile &file : requestedFiles(snapshot, paths)) {
        if (Credentials::sensitive(file.path)) {
            skipped += file.pathBytes;
            continue;
        }
        // Listed twice, it is staged as deleted and untracked.
        if ((file.staged && file.unstaged) || selected.contains(file.pathBytes))
            partlyStaged = file.path;
        selected += file.pathBytes;
        selection.paths += file.pathBytes;
        if (file.unstaged)
            selection.toStage += file.pathBytes;
    }
    selection.skippedCount = skipped.size();
    // A credential file that was asked for by name stops the commit. One that turns up while all
    // changes are taken is left out and counted, unless nothing else remains.
    if (paths && !skipped.isEmpty())
        throw Problem(u"The selected files include a possible credential file."_s);
    if (selected.isEmpty() && !skipped.isEmpty())
        throw Problem(u"Only possible credential files changed. Nothing committed."_s);
    if (selected.isEmpty())
        throw Problem(u"No changes to commit."_s);

    // Staging such a file would also commit the changes that were kept out of the index. If there
    // are several, the last one is named.
    if (!partlyStaged.isEmpty())
        throw Problem(u"Some files are partially staged. Review those files before committing: %1"_s.arg(
            nameInSentence(partlyStaged)));
    // This judges the index before chatCommit() stages anything, and stays true afterwards because
    // toStage holds only selected paths. With “a” and “b” staged but only “a” selected it is
    // false; with nothing staged it is true. A staged credential file that was skipped makes it
    // false as well, and so stays out of the commit.
    selection.isWholeIndex = std::ranges::all_of(
        snapshot.stagedEntries, [&](const StagedEntry &entry) { return selected.contains(entry.path); });
    return selection;
}

// For `update-index`. A deletion has zeros for its mode and its object.
static QByteArrayList linesFor(const QList<StagedEntry> &entries, const QByteArrayList &paths)
{
    const QSet<QByteArray> selected(paths.begin(), paths.end());
    QByteArrayList lines;
    for (const StagedEntry &entry : entries) {
        if (selected.contains(entry.path))
            lines += entry.mode + ' ' + entry.object + '\t' + entry.path;
    }
    return lines;
}

// With its time, by which git tells the files that may have changed since.
static void copyIndex(const std::filesystem::path &from, const std::filesystem::path &to)
{
    // A new repository may have no index yet. The failed copy is then ignored, and read-tree
    // creates the file.
    std::error_code missing;
    if (std::filesystem::copy_file(from, to, missing))
        std::filesystem::last_write_time(to, std::filesystem::last_write_time(from, missing), missing);
}

// Not `commit --only`, which reads the files from the disk once more: by now they can be others.
Task<> GitRepository::commitPart(GitArguments commit, QByteArrayList paths) const
{
    // While MERGE_HEAD exists, `git commit` records a merge, which would then hold only part of
    // its result. With --quiet, a missing reference prints nothing, so empty output means that no
    // merge is under way.
    const QByteArray merged = co_await read(gitArguments("rev-parse", "--quiet", "--verify", "MERGE_HEAD"), 1);
    const QByteArray picked = co_await read(gitArguments("rev-parse", "--quiet", "--verify", "CHERRY_PICK_HEAD"), 1);
    if (!merged.isEmpty() || !picked.isEmpty())
        throw Problem(u"A merge can only be committed as a whole."_s);

    // The part is assembled in a second index, so everything else stays staged in the real one.
    // This folder is deleted at the end of the scope and has to outlive the work of `part`.
    const QTemporaryDir scratch;
    const GitRepository part(m_folder, scratch.filePath("index"_L1));
    // Of an index that knows no file yet, git would read the whole project.
    const QByteArray index = co_await read(gitArguments("rev-parse", "--path-format=absolute", "--git-path", "index"));
    co_await inBackground(&copyIndex, index.chopped(1).toStdString(), QFile::encodeName(part.m_index).toStdString());
    const QByteArray parent = co_await head();
    // The scratch index starts out equal to the last commit, and -i leaves the files on the disk
    // out of it. Before the first commit there is no tree to read.
    const GitArguments tree = parent.isEmpty() ? GitArguments{"--empty"} : gitArguments("-i", "--reset", parent);
    co_await part.change(Programs::none, gitArguments("read-tree", "--no-recurse-submodules", tree));
    // Read anew from the real index, because chatCommit() may have staged files since its own
    // snapshot. Both indexes share one object store, so mode, object and path are enough to carry
    // an entry over.
    const GitSnapshot now = co_await snapshot();
    const QByteArrayList lines = linesFor(now.stagedEntries, paths);
    co_await part.change(Programs::none, gitArguments("update-index", "--replace", "-z", "--index-info"), lines);
    co_await part.change(Programs::all, commit);
}

Task<> GitRepository::commitStaged(QString message, QByteArrayList paths, bool isWholeIndex, Check lastCheck) const
{
    // `diff` takes paths only as arguments, of which Linux allows 2 MB. An empty batch is the whole index.
    static constexpr qsizetype batchSize = 400;
    // 900 paths give batches of 400, 400 and 100. All are scanned before anything is committed.
    QList<QByteArrayList> batches(isWholeIndex ? 1 : 0);
    for (qsizetype start = 0; !isWholeIndex && start < paths.size(); start += batchSize)
        batches += paths.mid(start, batchSize);

    bool isEmpty = true;
    for (const QByteArrayList &batch : batches) {
        const GitArguments diff = gitArguments("diff", "--cached", patchOptions(), scannedLines, "--", batch);
        ScannedPatch patch(m_folder, diff, Credentials::Scan::Lines::added);
        co_await patch.refuseCredentials();
        isEmpty = isEmpty && patch.isEmpty();
    }
    // With nothing to commit, git prints the status, for which it runs in submodules.
    if (isEmpty)
        throw Problem(u"No changes to commit."_s);
    // This comes after the scans, right before the commit, and what it throws prevents the commit.
    if (lastCheck)
        co_await lastCheck();

    const GitArguments commit = gitArguments("commit", "-m", message);
    if (isWholeIndex)
        co_await change(Programs::all, commit);
    else
        co_await commitPart(commit, paths);
}

Task<QString> GitRepository::chatCommit(QString message, std::optional<QStringList> paths, Check lastCheck) const
{
    message = message.trimmed();
    // A program's argument ends at its first null character, so git would see only the text before
    // it.
    if (message.isEmpty() || message.contains(QChar::Null))
        throw Problem(u"Enter a commit message."_s);
    if (Credentials::occurIn(message))
        throw Problem(credentialFound);
    const GitSnapshot before = co_await snapshot();
    if (!before.initialized)
        throw Problem(u"Initialize Git in this folder first."_s);
    if (before.branch.isEmpty() || before.hasConflict())
        throw Problem(u"Switch to a branch and resolve conflicts before committing."_s);
    const CommitSelection selection = co_await inBackground(&selectForCommit, before, paths);

    Task<> commit = commitStaged(message, selection.paths, selection.isWholeIndex, lastCheck);
    if (selection.toStage.isEmpty()) {
        co_await commit;
    } else {
        co_await stage(selection.toStage);
        // unstage() gets just the files staged above. selectForCommit() refuses files that already
        // had a staged part, so undoing this takes nothing from the index that was there before.
        co_await tidyingAfterFailure(std::move(commit), unstage(selection.toStage));
    }

    const QByteArray id = co_await read(gitArguments("rev-parse", "--short", "HEAD"));
    QString summary = u"Committed %1 on %2 (%3 files)."_s.arg(
        QString::fromUtf8(id.trimmed()), before.branch, QString::number(selection.paths.size()));
    if (selection.skippedCount > 0)
        summary += u" Skipped %1 possible credential files."_s.arg(selection.skippedCount);
    co_return summary;
}

static bool listsSensitiveFile(const QByteArray &listing)
{
    return std::ranges::any_of(splitOutput(listing, '\0'),
        [](const QByteArray &path) { return Credentials::sensitive(QString::fromUtf8(path)); });
}

Task<> GitRepository::refuseOutgoingCredentials(QString range) const
{
    // A replacement reference could show other content than the push sends. -m compares a merge
    // with each parent, where `log` would otherwise print no patch. The log goes commit by commit
    // because a key that one commit adds and the next removes is still in the history.
    const GitArguments log = gitArguments("--no-replace-objects", "log", "-m", "--no-show-signature", patchOptions());
    GitCommand files(m_folder, gitArguments(log, "--format=", "--name-only", "-z", range, "--"));
    // %B brings the commit messages into the scan. Removed lines can be left out: an earlier
    // commit added them, and that one is either in the range as well or already on the remote.
    ScannedPatch content(m_folder, gitArguments(log, "--format=%B", "-p", scannedLines, range, "--"),
        Credentials::Scan::Lines::allButRemoved);

    const QByteArray listing = co_await files.output();
    const bool hasSensitiveFile = co_await inBackground(&listsSensitiveFile, listing);
    if (hasSensitiveFile)
        throw Problem(u"Outgoing history includes a possible credential file. Review it before publishing."_s);
    co_await content.refuseCredentials();
}

// From what `ls-remote` prints. Empty unless that is exactly this reference.
static QString tipOf(const QString &reference, const QByteArray &listing)
{
    // `ls-remote` also matches the ends of longer names, so it can print several lines. Two lines
    // split at their tabs into three fields and give an empty result, as does an empty listing.
    const QStringList fields = QString::fromUtf8(listing).trimmed().split(u'\t');
    return fields.size() == 2 && fields.last() == reference ? fields.first() : QString();
}

Task<QString> GitRepository::chatPush(QString remote, QString branch, bool create, QString seenAddress) const
{
    if (branch.isEmpty() || branch.startsWith(u'-') || branch.contains(QChar::Null))
        throw Problem(u"Specify the exact destination branch."_s);
    const QString reference = "refs/heads/"_L1 + branch;
    const QString name = remote + u'/' + branch;
    co_await read(gitArguments("check-ref-format", reference));
    const RemoteLocation target = co_await destination(remote, true, seenAddress);
    const QByteArray headLine = co_await read(gitArguments("rev-parse", "--verify", "HEAD^{commit}"));
    // From here on the commit goes by its id. A commit made during the scans moves HEAD but not
    // `head`, so it isn't pushed unscanned.
    const QString head = QString::fromUtf8(headLine.trimmed());

    const QByteArray listing = co_await listRemote(target, reference);
    // A new branch has no tip to start from, so the complete history of `head` is scanned.
    QString range = head;
    if (create && !listing.trimmed().isEmpty())
        throw Problem(u"The destination branch already exists."_s);
    if (!create) {
        const QString tip = tipOf(reference, listing);
        if (tip.isEmpty())
            throw Problem(
                u"No exact branch %1 at %2. To create it, say “Push to new branch %1”."_s.arg(branch, remote));
        if (tip == head)
            co_return name + " is already up to date."_L1;
        try {
            // This also fails for a tip that the local repository doesn't have, which is why the
            // message speaks of fetching.
            co_await read(gitArguments("--no-replace-objects", "merge-base", "--is-ancestor", tip, head));
        } catch (const Problem &) {
            throw Problem(
                u"Fetch and integrate %1 before pushing. Only fast-forward updates are supported."_s.arg(name));
        }
        range = tip + ".."_L1 + head;
    }
    co_await refuseOutgoingCredentials(range);

    co_await destination(remote, true, target.location);
    // Without a leading “+” the refspec asks for no forced update, should the branch have moved
    // since it was listed.
    const QString refspec = head + u':' + reference;
    co_await send(remote, target, refspec, false);

    // A connection that fails now must not read as a push that has failed.
    QByteArray arrived;
    try {
        arrived = co_await listRemote(target, reference);
    } catch (const Problem &) {
    }
    // After a failed connection `arrived` is empty, and so is its tip, which can't equal `head`.
    // That case and a tip that differs end in the same message.
    if (tipOf(reference, arrived) != head)
        throw Problem(u"Push sent, but the remote tip could not be verified. Check the destination before retrying."_s);
    co_return u"Pushed %1 to %2."_s.arg(head.first(8), name);
}
