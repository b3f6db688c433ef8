#include "engine/git/GitRepository.h"

#include "base/inBackground.h"
#include "base/Problem.h"
#include "platform/Paths.h"

#include <QDir>
#include <QSet>

#include <filesystem>

using namespace Qt::StringLiterals;
using Programs = GitCommand::Programs;

Task<QByteArray> GitRepository::read(GitArguments arguments, int highestStatus) const
{
    GitCommand git(m_folder, arguments, Programs::none);
    co_return co_await git.output(highestStatus);
}

Task<> GitRepository::requireRoot() const
{
    const QByteArray root = co_await read(gitArguments("rev-parse", "--show-toplevel"));
    if (root == QFile::encodeName(m_folder) + '\n')
        co_return;
    bool isRoot = root.endsWith('\n');
    if (isRoot)
        isRoot = co_await inBackground(&Paths::isSame, QFile::decodeName(root.chopped(1)), m_folder);
    if (!isRoot)
        throw Problem(u"Open the repository root to manage Git changes."_s);
}

static QStringList outputLines(const QByteArray &output)
{
    return QString::fromUtf8(output).split(u'\n', Qt::SkipEmptyParts);
}

static QByteArrayList resolvedPaths(const QByteArray &listing)
{
    // "100644 5626abf0… 1<tab>a.txt<null>", for each side of the conflict
    QByteArrayList paths;
    for (const QByteArray &side : splitOutput(listing, '\0')) {
        const QByteArray path = side.sliced(side.indexOf('\t') + 1);
        if (paths.isEmpty() || paths.last() != path)
            paths += path;
    }
    return paths;
}

Task<QList<GitFile>> GitRepository::withMarkers(QList<GitFile> files, QByteArrayList resolved) const
{
    // So many fit on a command line. Nobody resolves more of them by hand.
    static constexpr qsizetype mostChecked = 400;
    GitCommand check(m_folder, gitArguments("diff", "--cached", "--check", patchOptions(), "--",
                                   resolved.first(std::min(mostChecked, resolved.size()))));
    // "a.txt:3: leftover conflict marker"
    QSet<QByteArray> marked;
    for (const QByteArray &complaint : splitOutput(co_await check.output(2), '\n')) {
        if (complaint.endsWith(": leftover conflict marker"))
            marked += complaint.first(complaint.lastIndexOf(':', complaint.lastIndexOf(':') - 1));
    }
    for (GitFile &file : files)
        file.hasMarkers = file.staged && marked.contains(file.pathBytes);
    co_return files;
}

Task<GitSnapshot> GitRepository::snapshot() const
{
    const bool isInitialized = co_await inBackground(&holdsRepository, m_folder);
    if (!isInitialized)
        co_return GitSnapshot();

    GitCommand changes(m_folder, gitArguments("status", "--porcelain=v2", "--branch", "--no-renames",
                                     "--untracked-files=all", "--ignore-submodules=dirty", "-z"));
    const GitArguments names = gitArguments("for-each-ref", "--format=%(refname:strip=2)");
    GitCommand remoteBranches(m_folder, gitArguments(names, "refs/remotes"), Programs::none);
    GitCommand branches(m_folder, gitArguments(names, "refs/heads"), Programs::none);
    GitCommand remotes(m_folder, gitArguments("remote"), Programs::none);
    GitCommand resolved(m_folder, gitArguments("ls-files", "--resolve-undo", "-z"), Programs::none);
    // It fails in a repository without commits, where it is not awaited.
    GitCommand log(m_folder, gitArguments("log", "-50", "--no-show-signature", "--format=%H %s"), Programs::none);
    // Beside the commands, because a snapshot that nobody sees does no harm.
    co_await requireRoot();

    const QByteArray records = co_await changes.output();
    GitStatus status = co_await inBackground(&GitStatus::parse, records);
    GitSnapshot &snapshot = status.snapshot;
    const QByteArrayList resolvedFiles = resolvedPaths(co_await resolved.output());
    if (!resolvedFiles.isEmpty())
        snapshot.files = co_await withMarkers(snapshot.files, resolvedFiles);
    snapshot.branches = outputLines(co_await branches.output());
    snapshot.remoteBranches = outputLines(co_await remoteBranches.output());
    snapshot.remoteBranches.removeIf([](const QString &name) { return name.endsWith("/HEAD"_L1); });
    snapshot.remotes = outputLines(co_await remotes.output());
    if (status.hasCommits) {
        const QStringList commits = outputLines(co_await log.output());
        for (const QString &commit : commits)
            snapshot.history += GitCommit{commit.section(u' ', 0, 0), commit.section(u' ', 1)};
    }
    co_return std::move(snapshot);
}

Task<GitIdentity> GitRepository::identity() const
{
    GitCommand nameSetting(m_folder, gitArguments("config", "--get", "user.name"), Programs::none);
    GitCommand emailSetting(m_folder, gitArguments("config", "--get", "user.email"), Programs::none);
    co_await requireRoot();
    const QByteArray name = co_await nameSetting.output(1);
    const QByteArray email = co_await emailSetting.output(1);
    co_return GitIdentity{QString::fromUtf8(name).trimmed(), QString::fromUtf8(email).trimmed()};
}

Task<std::optional<QString>> GitRepository::configValue(QString key) const
{
    co_await requireRoot();
    const QByteArray value = co_await read(gitArguments("config", "--get", key), 1);
    if (value.isEmpty())
        co_return std::nullopt;
    co_return QString::fromUtf8(value.chopped(1));
}

// A link counts also when it leads nowhere: a switch can bring what it leads to. It also writes into a repository among
// the project's files, unless that is below a folder called .git.
static bool mayHoldPrograms(const QString &repository)
{
    const QString folder = repository + "/hooks"_L1;
    const auto runs = [](const QFileInfo &hook) {
        return hook.suffix() != "sample"_L1 && (hook.isSymLink() || hook.isExecutable());
    };
    return !QFileInfo(repository + "/config"_L1).canonicalFilePath().contains("/.git/"_L1) ||
           QFileInfo(folder).isSymLink() ||
           std::ranges::any_of(QDir(folder).entryInfoList(QDir::Files | QDir::System), runs);
}

Task<bool> GitRepository::namesPrograms() const
{
    // The last three make a partial clone, which fetches what it lacks with the programs and proxies of its settings.
    // More settings can lie in another file, perhaps one that a switch brings.
    const QByteArray settings = co_await read(
        gitArguments("config", "-z", "--show-scope", "--name-only", "--get-regexp",
            "^(filter|merge|gpg|credential|core|gc|include|includeif|remote|extensions)[.](.*[.])?"
            "(clean|smudge|process|driver|program|defaultkeycommand|helper|hookspath|recentobjectshook|path"
            "|worktreeconfig|promisor|partialclone|partialclonefilter)$"),
        1);
    const QByteArrayList fields = settings.split('\0');
    if (fields.contains("local") || fields.contains("worktree"))
        co_return true;
    const QByteArray common = co_await read(gitArguments("rev-parse", "--path-format=absolute", "--git-common-dir"));
    co_return co_await inBackground(&mayHoldPrograms, QFile::decodeName(common.trimmed()));
}

GitArguments GitRepository::patchOptions()
{
    return {"--no-ext-diff", "--no-textconv", "--no-color", "--no-renames", "--ignore-submodules=dirty", "-O/dev/null"};
}

Task<QString> GitRepository::readPatch(GitArguments arguments, int highestStatus) const
{
    GitCommand git(m_folder, arguments, Programs::filters, {.mostBytes = mostPatchBytes});
    // Beside the command, because a patch that nobody sees does no harm.
    co_await requireRoot();
    QByteArray output = co_await git.output(highestStatus);
    // "* Unmerged path a.txt", and then the patch, if this side of the conflict has the file.
    if (output.startsWith("* ") && output.count('\n') > 1)
        output.remove(0, output.indexOf('\n') + 1);
    const QString patch = QString::fromUtf8(patchOfFirstFile(output));
    co_return git.wasCut() ? QString(patch + "\nPreview limited to 256 KB"_L1) : patch;
}

// Git would compare the folder that the link leads to.
static QString patchOfNewLink(const QString &folder, const QByteArray &path)
{
    std::error_code isNoLink;
    const std::string target =
        std::filesystem::read_symlink((QFile::encodeName(folder) + '/' + path).toStdString(), isNoLink);
    return isNoLink ? QString() : u"new file mode 120000\n@@ -0,0 +1 @@\n+%1\n"_s.arg(QString::fromStdString(target));
}

Task<QString> GitRepository::diff(QByteArray path, bool staged) const
{
    validate({path});
    const GitArguments diff = gitArguments("diff", patchOptions());
    if (staged)
        co_return co_await readPatch(gitArguments(diff, "--cached", "--", path));

    GitCommand untracked(m_folder, gitArguments("ls-files", "-z", "--others", "--exclude-standard", "--", path));
    // Of a conflict else a patch against both sides at once, which few can read.
    const QString patch = co_await readPatch(gitArguments(diff, "--ours", "--", path));
    if (!patch.isEmpty())
        co_return patch;
    // The name alone is not enough: git also lists what lies in a folder of that name.
    const QByteArray listed = co_await untracked.output();
    if (listed != path + '\0')
        co_return QString();
    const QString link = co_await inBackground(&patchOfNewLink, m_folder, path);
    if (!link.isEmpty())
        co_return link;
    // Even after "--", git would take "-" for its standard input.
    const QByteArray file = path == "-" ? "./-"_ba : path;
    co_return co_await readPatch(gitArguments(diff, "--no-index", "--", "/dev/null", file), 1);
}

static GitArguments showCommit()
{
    return {"show", "--format=", "--first-parent", "--no-show-signature"};
}

Task<QByteArrayList> GitRepository::filesOfCommit(QString revision) const
{
    co_await requireRoot();
    const GitArguments show = gitArguments(showCommit(), patchOptions(), "--name-only", "-z", revision, "--");
    GitCommand files(m_folder, show);
    co_return splitOutput(co_await files.output(), '\0');
}

Task<QString> GitRepository::patchOfCommit(QString revision, QByteArray path) const
{
    co_return co_await readPatch(gitArguments(showCommit(), patchOptions(), revision, "--", path));
}
