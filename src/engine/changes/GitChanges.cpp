/*
 * Lists what has changed in a folder and makes the text that shows one change. inspect() asks git
 * whether the folder is in a work tree: if so, the list comes from git's diff and its untracked
 * files, otherwise from saved edits and preview files. details() takes one Change of such a list,
 * whose edit, kind, bytes and baseCommit decide where its text comes from. Git's output is awaited
 * first, then handed to a background function that parses it and reads the files.
 */
#include "engine/changes/GitChanges.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "engine/files/ProjectFileSearch.h"
#include "engine/git/GitCommand.h"
#include "engine/site/Site.h"
#include "platform/openInside.h"
#include "platform/Paths.h"

#include <QDir>
#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostNewFiles = 80;
static constexpr qint64 mostTextBytes = 524'287;
static constexpr qsizetype mostShownLines = 1'500;

namespace {
/// A git that only looks at files, in a folder that may lie below the top of its repository.
class Reading : public GitCommand
{
public:
    Reading(const QString &folder, const GitArguments &arguments, RunOptions options = {},
        Programs programs = Programs::filters)
        : GitCommand(folder, arguments, programs, std::move(options), {}, Search::parentsToo)
    {
    }
};

/// The same for a reference or a setting.
class Question : public Reading
{
public:
    Question(const QString &folder, const GitArguments &arguments) : Reading(folder, arguments, {}, Programs::none) {}

    /// Without the white space around it. Empty when git fails.
    Task<QByteArray> answer()
    {
        try {
            const QByteArray printed = co_await output();
            co_return printed.trimmed();
        } catch (const Problem &) {
            // Callers take the empty answer for a no: no work tree, no commit or no common
            // ancestor.
            co_return {};
        }
    }
};
}

// Shared by the counts and the patch, so that both describe the same change. External diff
// programs and text conversions stay out, and paths are relative to the folder. Without rename
// detection a moved file is one removed and one new file, which keeps each numstat record to a
// single path. The empty order file overrides one from the user's configuration.
static GitArguments diffArguments()
{
    return gitArguments("diff", "--no-ext-diff", "--no-textconv", "--relative", "--no-renames",
        "--ignore-submodules=dirty", "-O/dev/null");
}

static std::optional<QString> textInside(const QString &folder, const QByteArray &path)
{
    // Refuses "." and ".." as names within the path, but not names that merely contain dots.
    const QByteArrayList names = path.split('/');
    if (names.contains(".") || names.contains(".."))
        return std::nullopt;
    try {
        // Asks for one byte more than allowed, so that a longer file gives itself away without
        // being read whole. Exactly 524,287 bytes still pass.
        const QByteArray bytes = openInside(folder, path)->read(mostTextBytes + 1);
        return bytes.size() > mostTextBytes ? std::nullopt : ProjectFileSearch::asText(bytes);
    } catch (const Problem &) {
        return std::nullopt;
    }
}

// A file that is gone, too long or no longer readable as text counts as changed.
static bool isStillAsSaved(const SavedEdit &edit, const QString &folder)
{
    const std::optional<QString> text = textInside(folder, edit.path.toUtf8());
    return text && edit.matches(*text);
}

static FileSummary summaryWithoutGit(const GitChanges::Inspection &inspection)
{
    FileSummary summary;
    // The first change with an id wins. Edits are added before preview files, so a file that is in
    // both keeps its patch and counts.
    const auto add = [&summary](const Change &change) {
        if (std::ranges::find(summary.files, change.id, &Change::id) == summary.files.end())
            summary.files.append(change);
    };
    for (const SavedEdit &edit : inspection.edits) {
        if (isStillAsSaved(edit, inspection.folder)) {
            // The newline in front lets a first row that begins with a sign be counted too. A
            // patch with the rows "-a", "+b" and "+c" gives plus 2 and minus 1.
            const QString lines = u'\n' + edit.patch;
            add({.id = edit.path, .plus = int(lines.count(u"\n+")), .minus = int(lines.count(u"\n-")), .edit = edit});
        }
    }
    // Both paths are made canonical, since a symbolic link in just one of them would give a
    // relative path that climbs out through "..".
    const QDir root(Paths::canonical(inspection.folder));
    for (const QString &file : inspection.preview) {
        if (Site::valid(file, inspection.folder))
            add({.id = root.relativeFilePath(Paths::canonical(file)), .kind = Change::Kind::preview, .counted = false});
    }
    if (inspection.review)
        summary.files = FileSummary::ordered(summary.files);
    return summary;
}

// A record is "added TAB removed TAB path". A binary file has "-" for both numbers.
static QList<Change> readNumstat(const QByteArray &output, const QByteArray &baseCommit)
{
    QList<Change> files;
    for (const QByteArray &record : splitOutput(output, '\0')) {
        const QByteArrayList fields = record.split('\t');
        if (fields.size() < 3)
            continue;
        // A file name may itself contain tabs, which the split has taken apart. The path is
        // everything after the second tab.
        const QByteArray path = fields.sliced(2).join('\t');
        // toInt() gives 0 for the "-" of a binary file, and `counted` tells that apart from a real
        // 0.
        files.append({.id = QString::fromUtf8(path),
            .bytes = path,
            .plus = fields[0].toInt(),
            .minus = fields[1].toInt(),
            .counted = fields[0] != "-",
            .baseCommit = baseCommit});
    }
    return files;
}

static Change newFile(const QString &folder, const QByteArray &path)
{
    const std::optional<QString> text = textInside(folder, path);
    // A last line without a newline counts as well: "a\nb" has 1 + 1 = 2 lines, "a\n" has 1 and an
    // empty file 0.
    const bool endsInLine = text && !text->isEmpty() && !text->endsWith(u'\n');
    return {.id = QString::fromUtf8(path),
        .bytes = path,
        .plus = text ? int(text->count(u'\n')) + endsInLine : 0,
        .kind = Change::Kind::added,
        .counted = text.has_value()};
}

// Two names that differ only in bytes that are not UTF-8 read alike.
static void makeIdsUnique(QList<Change> &files)
{
    QSet<QString> ids;
    for (Change &file : files) {
        // Only the id grows. `bytes` keeps the real path for git and the disk, and the mismatch
        // between them later tells detailsOf() that the id is no path to open.
        while (ids.contains(file.id))
            file.id += QChar::ReplacementCharacter;
        ids.insert(file.id);
    }
}

static FileSummary withFiles(FileSummary summary, const GitChanges::Inspection &inspection,
    const QByteArray &baseCommit, const QByteArray &changed, const QByteArray &untracked)
{
    summary.files = readNumstat(changed, baseCommit);
    // Holds bytes rather than ids, because two different paths can read alike as text.
    QSet<QByteArray> listed;
    for (const Change &file : std::as_const(summary.files))
        listed.insert(file.bytes);

    qsizetype newFiles = 0;
    for (QByteArray path : splitOutput(untracked, '\0')) {
        // A repository in a subfolder.
        if (path.endsWith('/'))
            path.chop(1);
        // After `git rm --cached` a file is both deleted and new.
        if (listed.contains(path))
            continue;
        // The 81st new file sets the flag and ends the loop; exactly 80 leave it false. Files that
        // the diff has already listed don't count.
        summary.limited = ++newFiles > mostNewFiles;
        if (summary.limited)
            break;
        summary.files.append(newFile(inspection.folder, path));
    }
    makeIdsUnique(summary.files);
    if (inspection.review)
        summary.files = FileSummary::ordered(summary.files);
    return summary;
}

static QStringList refsToCompare(const QByteArray &output, const QString &branch)
{
    // With a detached head the branch is empty, and "refs/heads/" alone equals no ref. Names that
    // end in "/HEAD", such as that of a remote, usually just point to another branch in the list.
    const QString own = "refs/heads/"_L1 + branch;
    QStringList refs = QString::fromUtf8(output).split(u'\n', Qt::SkipEmptyParts);
    refs.removeIf([&own](const QString &ref) { return ref == own || ref.endsWith("/HEAD"_L1); });
    return refs;
}

static QStringList candidatesForBase(const QStringList &refs, const std::optional<QString> &chosen)
{
    const QString first = chosen.value_or(u"refs/heads/main"_s);
    QStringList ofOrigin, ofOthers;
    for (const QString &ref : refs) {
        if (!chosen && ref.startsWith("refs/remotes/"_L1) && ref.endsWith("/main"_L1))
            (ref.startsWith("refs/remotes/origin/"_L1) ? ofOrigin : ofOthers).append(ref);
    }
    // A chosen ref is the only candidate, and none is left if it no longer exists. Without a
    // choice the local main comes first, then that of origin, then those of other remotes.
    return (refs.contains(first) ? QStringList{first} : QStringList()) + ofOrigin + ofOthers;
}

static Task<FileSummary> summaryOfWorkTree(GitChanges::Inspection inspection)
{
    const QString &folder = inspection.folder;
    const GitArguments listing = gitArguments("ls-files", "-z", "--others", "--exclude-standard");
    Question branch(folder, gitArguments("branch", "--show-current"));
    Question head(folder, gitArguments("rev-parse", "--verify", "HEAD"));
    std::optional<Question> refs;
    std::optional<Reading> changed, untracked(std::in_place, folder, listing);
    if (inspection.review) {
        refs.emplace(
            folder, gitArguments("for-each-ref", "--format=%(refname)", "refs/heads", "refs/remotes", "refs/tags"));
    }

    FileSummary summary;
    summary.branch = QString::fromUtf8(co_await branch.answer());
    // A new repository has no HEAD to verify. Its refs then stay empty, which leaves no candidates
    // for a base.
    const bool hasCommits = !(co_await head.answer()).isEmpty();
    if (hasCommits && refs)
        summary.refs = refsToCompare(co_await refs->answer(), *summary.branch);

    // Stays HEAD outside a review, and when no candidate shares an ancestor with it.
    QByteArray base = "HEAD";
    const QStringList candidates = candidatesForBase(summary.refs, inspection.base);
    for (const QString &candidate : candidates) {
        // Comparing with the merge base shows what this side has changed since the two parted, and
        // leaves out what the other has gained since.
        Question mergeBase(folder, gitArguments("merge-base", "HEAD", candidate));
        const QByteArray commit = co_await mergeBase.answer();
        if (!commit.isEmpty()) {
            base = commit;
            summary.comparison = candidate;
            break;
        }
    }

    // The diff has one commit and the files on disk as its sides, so it includes work that isn't
    // committed. Without a commit there is nothing to compare with: "--cached" adds the staged
    // files to the untracked ones, and all are shown as new.
    if (hasCommits)
        changed.emplace(folder, gitArguments(diffArguments(), "--numstat", "-z", base, "--", "."));
    else
        untracked.emplace(folder, gitArguments(listing, "--cached"));
    try {
        QByteArray numstat;
        if (changed)
            numstat = co_await changed->output();
        const QByteArray newPaths = co_await untracked->output();
        co_return co_await inBackground(&withFiles, summary, inspection, base, numstat, newPaths);
    } catch (const Problem &problem) {
        // The branch, refs and comparison found so far are kept beside the error.
        summary.failure = problem.sentence();
        co_return summary;
    }
}

Task<FileSummary> GitChanges::inspect(Inspection inspection)
{
    Question workTree(inspection.folder, gitArguments("rev-parse", "--is-inside-work-tree"));
    const QByteArray isInside = co_await workTree.answer();
    // Inside the .git folder git answers "false", which is treated like a folder without git.
    if (isInside == "true")
        co_return co_await summaryOfWorkTree(inspection);
    co_return co_await inBackground(&summaryWithoutGit, inspection);
}

Task<> GitChanges::refreshIndex(QString folder)
{
    // Renews the file times and sizes in git's index, so that a file touched but not altered
    // needn't be compared by content again.
    Reading git(folder, gitArguments("update-index", "-q", "--refresh"));
    try {
        co_await git.output();
    } catch (const Problem &) {
        // The inspection has told the user what is wrong.
    }
}

static QString textOfChange(const Change &change, const QString &folder, const QByteArray &diff)
{
    // Must come before the test of the kind: an edit's change has the default kind, tracked, but
    // no diff from git. The file is checked again because it may have changed since the list was
    // made.
    if (change.edit) {
        return isStillAsSaved(*change.edit, folder) ? change.edit->patch
                                                    : u"File changed since this edit. Refresh Changes."_s;
    }
    if (change.kind == Change::Kind::tracked)
        return diff.isEmpty() ? u"No remaining changes."_s : QString::fromUtf8(diff);

    std::optional<QString> text = textInside(folder, change.bytes);
    if (!text)
        return u"Preview unavailable for this file."_s;
    if (text->isEmpty())
        return u"Empty file"_s;
    if (change.kind == Change::Kind::preview)
        return *text;
    // Without this, the final newline would add a lone "+" row. "a\nb\n" becomes "+a\n+b".
    if (text->endsWith(u'\n'))
        text->chop(1);
    return u'+' + text->replace(u'\n', u"\n+"_s);
}

static QString cutToShownLines(const QString &text)
{
    // Starting at -1 makes the first search begin at 0. A text with fewer than 1,500 newlines is
    // returned whole; otherwise the cut falls just before the 1,500th, which leaves 1,500 lines.
    qsizetype end = -1;
    for (qsizetype line = 0; line < mostShownLines; ++line) {
        end = text.indexOf(u'\n', end + 1);
        if (end < 0)
            return text;
    }
    return text.first(end) + "\nPreview limited to 1,500 lines."_L1;
}

static GitChanges::Details detailsOf(const Change &change, const QString &folder, const QByteArray &diff)
{
    const QFileInfo file(folder + u'/' + change.id);
    // The id equals the bytes only if the path is valid UTF-8 and makeIdsUnique() added nothing.
    // Otherwise the id could name another file or none.
    const bool canOpen = change.id.toUtf8() == change.bytes && ProjectFileSearch(folder).allowed(file.filePath()) &&
                         file.isFile() && file.isReadable();
    return {cutToShownLines(textOfChange(change, folder, diff)), canOpen};
}

Task<GitChanges::Details> GitChanges::details(Change change, QString folder)
{
    QByteArray diff;
    // Only this case needs git: an edit carries its own patch, and the other kinds are read from
    // disk. baseCommit repeats the base of the list, so the text fits the counts shown there.
    if (change.kind == Change::Kind::tracked && !change.edit) {
        const RunOptions limit{.mostLines = mostShownLines};
        Reading git(folder, gitArguments(diffArguments(), "--no-color", change.baseCommit, "--", change.bytes), limit);
        diff = patchOfFirstFile(co_await git.output());
    }
    co_return co_await inBackground(&detailsOf, change, folder, diff);
}
