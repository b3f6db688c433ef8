/*
 * Prepares what a request would do and binds the later work to copies of what the user is shown.
 * prepare() reads the project and returns an operation, or a question when a push has no clear
 * destination; nothing is changed until `perform` is called. Time passes in between, so committing
 * and pushing read the repository again and refuse if it no longer matches the bound copy.
 */
#include "engine/shipping/ShipOperation.h"

#include "base/Cell.h"
#include "base/inBackground.h"
#include "base/Problem.h"
#include "engine/git/Credentials.h"
#include "engine/shipping/Fingerprint.h"
#include "engine/shipping/Vercel.h"

#include <QSet>

#include <algorithm>

using namespace Qt::StringLiterals;

using Preparation = std::variant<ShipOperation, DestinationQuestion>;

// The perform functions take their parameters by value. They are coroutines, and a reference could
// outlive its object while they are suspended.
static Task<QString> performInitialize(GitRepository repository)
{
    co_await repository.initialize();
    co_return u"Initialized Git on main. No files were committed."_s;
}

static ShipOperation prepareInitialize(const GitRepository &repository, const GitSnapshot &snapshot)
{
    if (snapshot.initialized)
        throw Problem(u"Git is already initialized."_s);
    return {.label = u"Initialize Git"_s,
        .detail = repository.folder() + u" · main"_s,
        .perform = std::bind(&performInitialize, repository)};
}

static Task<QString> performConnect(GitRepository repository, QString remote, QString url)
{
    co_await repository.addRemote(remote, url);
    co_return u"Connected %1. No commits were pushed."_s.arg(remote);
}

static ShipOperation prepareConnect(
    const ShipRequest &request, const GitRepository &repository, const GitSnapshot &snapshot)
{
    // The default name is settled here, so that the check, the text for the user and the bound
    // call all use the same one.
    const QString remote = request.remote.isEmpty() ? u"origin"_s : request.remote;
    if (!snapshot.initialized)
        throw Problem(u"Say “Initialize Git” before connecting a remote."_s);
    if (snapshot.remotes.contains(remote))
        throw Problem(u"This remote already exists. Choose a different name."_s);
    return {.label = u"Connect"_s,
        .detail = remote + u" → "_s + request.url,
        .perform = std::bind(&performConnect, repository, remote, request.url)};
}

namespace {
// What a commit was confirmed with. performCommit compares the project with it before git commits.
struct ReviewedCommit
{
    GitSnapshot snapshot;
    QString message;
    QStringList files = {};
    // One for each of `files`, in the same order. requireReviewedFiles finds the file's name by
    // that position.
    QList<std::optional<Fingerprint>> fingerprints = {};
    /// Tells of the credential files that are left out.
    QString note = {};
};

// The request is kept beside the destination that came of it, so that performPush can resolve it
// again and see whether the settings now lead elsewhere.
struct ReviewedPush
{
    ShipRequest request;
    GitSnapshot snapshot;
    PushDestination destination;
    // Kept on its own because a remote can keep its name and get another address.
    QString address;
};
}

static QStringList changedPaths(const GitSnapshot &snapshot)
{
    QStringList paths;
    for (const GitFile &file : snapshot.files)
        paths += file.path;
    return paths;
}

// Without a file when something else has moved, such as the branch.
static Problem changesMoved(const QString &file)
{
    const QString sentence = u"Changes moved during review. Check the current diff before committing"_s;
    return Problem(sentence + (file.isEmpty() ? u"."_s : u": "_s + nameInSentence(file)));
}

static QString firstMoved(const QList<GitFile> &now, const QList<GitFile> &reviewed)
{
    // The lists part at the first difference. With a and c before and a, b and c now, that is b
    // against c, and b is new, so b is named. With a and b before and only b now, it is b against
    // a; b was there already, so the missing a is named.
    const auto [left, right] = std::ranges::mismatch(now, reviewed);
    if (left != now.end() && !reviewed.contains(*left))
        return left->path;
    // Empty when the lists of files are equal, and changesMoved() then names no file.
    return right == reviewed.end() ? QString() : right->path;
}

static Task<> requireReviewedFiles(QString folder, ReviewedCommit reviewed)
{
    const auto fingerprints = co_await inBackground(&Fingerprint::of, reviewed.files, folder);
    // Fingerprint::of gives one entry for each path, so the distance to the first difference is
    // also the index of the file.
    const auto moved = std::ranges::mismatch(fingerprints, reviewed.fingerprints).in1;
    if (moved != fingerprints.end())
        throw changesMoved(reviewed.files[moved - fingerprints.begin()]);
}

static Task<QString> performCommit(GitRepository repository, ReviewedCommit reviewed)
{
    const GitSnapshot now = co_await repository.snapshot();
    // The paths are compared as well, so that a file which has joined or left the changes stops
    // the commit even if it was not selected.
    if (!now.wouldCommitTheSame(reviewed.snapshot) || changedPaths(now) != changedPaths(reviewed.snapshot))
        throw changesMoved(firstMoved(now.files, reviewed.snapshot.files));
    // Before git reads the files and after it, because the agent goes on writing meanwhile.
    const GitRepository::Check checkFiles = std::bind(&requireReviewedFiles, repository.folder(), reviewed);
    co_await checkFiles();
    const QString summary = co_await repository.chatCommit(reviewed.message, reviewed.files, checkFiles);
    co_return summary + reviewed.note;
}

// Where a file has replaced a folder or a folder a file, git commits the one only together with the other's removal.
static bool splitsReplacement(const GitSnapshot &snapshot, const QSet<QString> &changed, const QSet<QString> &named)
{
    for (const GitFile &file : snapshot.files) {
        // Goes through every folder above the file: for "a/b/c" these are "a" and "a/b".
        for (qsizetype end = file.path.indexOf(u'/'); end >= 0; end = file.path.indexOf(u'/', end + 1)) {
            const QString folder = file.path.first(end);
            // A folder that is itself a changed path marks a replacement. If "docs" was a file and
            // "docs/index.md" is new, naming only one of them is refused. Naming both passes, and
            // so does naming none, which selects everything.
            if (changed.contains(folder) && named.contains(folder) != named.contains(file.path))
                return true;
        }
    }
    return false;
}

// Reads every file, so it runs in the background.
static ShipOperation prepareCommit(
    const ShipRequest &request, const GitRepository &repository, const GitSnapshot &snapshot)
{
    if (!snapshot.initialized)
        throw Problem(u"This folder has no Git history yet. Say “Initialize Git” to get started."_s);
    const QStringList listed = changedPaths(snapshot);
    const QSet<QString> changed(listed.begin(), listed.end()), named(request.paths.begin(), request.paths.end());
    // A name that isn't a changed path but has changed paths below it is a folder, and gets its
    // own refusal. Other unknown names fail in the next check.
    for (const QString &folder : named - changed) {
        if (std::ranges::any_of(listed, [&](const QString &path) { return path.startsWith(folder + u'/'); }))
            throw Problem(ShipRequest::pathRefusal);
    }
    // An empty selection passes the test for unknown names. The sizes differ when a path is listed
    // twice, which a selection by path couldn't tell apart.
    if (snapshot.branch.isEmpty() || snapshot.hasConflict() || !changed.contains(named) ||
        changed.size() < listed.size() || splitsReplacement(snapshot, changed, named))
        throw Problem(u"Select changed files on a branch without conflicts."_s);

    ReviewedCommit commit{snapshot, request.message};
    int skippedCount = 0;
    for (const GitFile &file : snapshot.files) {
        // Without a selection everything is taken but nested repositories; with one, exactly the
        // named paths.
        if (named.isEmpty() ? file.isRepository() : !named.contains(file.path))
            continue;
        if (Credentials::sensitive(file.path))
            ++skippedCount;
        else
            commit.files += file.path;
    }
    // A credential file is left out silently only from a commit of everything, where the note
    // tells of it. Naming one stops the commit.
    if (skippedCount > 0 && !named.isEmpty())
        throw Problem(u"Selection includes a possible credential file."_s);
    if (commit.files.isEmpty())
        throw Problem(u"No eligible files to commit."_s);
    const auto odd = std::ranges::find_if_not(commit.files, &ShipRequest::validPath);
    if (odd != commit.files.end())
        throw Problem(
            u"No eligible files to commit. Only the Git panel takes this name: %1"_s.arg(nameInSentence(*odd)));
    // Taken once the list is final, and before `commit` is bound below, since the binding copies
    // it as it is then.
    commit.fingerprints = Fingerprint::of(commit.files, repository.folder());
    if (skippedCount > 0)
        commit.note = u"\nSkipping %1 possible credential files."_s.arg(skippedCount);
    return {.label = u"Commit"_s,
        .detail = u"Local branch · "_s + snapshot.branch + u'\n' + request.message + commit.note,
        .files = commit.files,
        .runsHooks = true,
        .perform = std::bind(&performCommit, repository, commit)};
}

static Task<QString> performPush(GitRepository repository, ReviewedPush reviewed)
{
    const GitSnapshot now = co_await repository.snapshot();
    const auto resolved = co_await PushDestination::resolve(reviewed.request, repository, now);
    const auto *destination = std::get_if<PushDestination>(&resolved);
    // The branch, the commit and the destination must all be as they were. A question instead of a
    // destination counts as a change, and the null check has to come before the comparison.
    bool isSame = now.branch == reviewed.snapshot.branch && now.head() == reviewed.snapshot.head() && destination &&
                  *destination == reviewed.destination;
    if (isSame) {
        // Asked for in the same way as in preparePush, so that the two addresses can be compared.
        const RemoteLocation address = co_await repository.destination(destination->remote, true);
        isSame = address.location == reviewed.address;
    }
    if (!isSame)
        throw Problem(u"The remote, branch or commit changed. Check the target again."_s);
    // `destination` can't be null here, because isSame holds only with one.
    co_return co_await repository.chatPush(
        destination->remote, destination->branch, reviewed.request.create, reviewed.address);
}

static Task<Preparation> preparePush(ShipRequest request, GitRepository repository, GitSnapshot snapshot)
{
    if (snapshot.history.isEmpty())
        throw Problem(u"Commit changes before pushing."_s);
    const auto resolved = co_await PushDestination::resolve(request, repository, snapshot);
    // The question goes to the user in place of an operation.
    if (const auto *question = std::get_if<DestinationQuestion>(&resolved))
        co_return *question;
    const auto &destination = std::get<PushDestination>(resolved);
    const RemoteLocation address = co_await repository.destination(destination.remote, true);

    // Reads like "main (1a2b3c4d5e) → new branch origin/main", with the remote's address on the
    // next line. Without a current branch it starts with "HEAD".
    QString detail = u"%1 (%2) → %3%4/%5\n%6"_s.arg(snapshot.branch.isEmpty() ? u"HEAD"_s : snapshot.branch,
        snapshot.head().first(10), request.create ? u"new branch "_s : QString(), destination.remote,
        destination.branch, address.location);
    if (!snapshot.files.isEmpty())
        detail += "\nUncommitted changes will stay local."_L1;
    const ReviewedPush push{request, snapshot, destination, address.location};
    co_return ShipOperation{
        .label = u"Push"_s, .detail = detail, .runsHooks = true, .perform = std::bind(&performPush, repository, push)};
}

// Reads every file, so it runs in the background.
static ShipOperation prepareDeploy(const ShipRequest &request, const QString &folder)
{
    const StaticRelease release(folder);
    // A team in the request brings its project along. Without one the folder's link decides, and a
    // project in the request is not looked at.
    const VercelProject project =
        request.team.isEmpty() ? VercelProject::linkedIn(folder) : VercelProject{request.team, request.project};
    const bool isProduction = request.target == ShipRequest::Target::production;
    // The release that lists the files here is also the one bound for deploying.
    return {.label = u"Deploy"_s,
        .detail = u"%1/%2 · %3"_s.arg(project.scope, project.name, isProduction ? u"Production"_s : u"Preview"_s),
        .files = release.paths(),
        .perform = std::bind(&Vercel::deploy, release, project, isProduction)};
}

Task<Preparation> ShipOperation::prepare(ShipRequest request, QString folder)
{
    // Comes before the snapshot, since deploying uses nothing from Git.
    if (request.action == ShipRequest::Action::deploy)
        co_return co_await inBackground(&prepareDeploy, request, folder);

    const GitRepository repository(folder);
    const GitSnapshot snapshot = co_await repository.snapshot();
    switch (request.action) {
    case ShipRequest::Action::initialize:
        co_return prepareInitialize(repository, snapshot);
    case ShipRequest::Action::connect:
        co_return prepareConnect(request, repository, snapshot);
    case ShipRequest::Action::commit:
        co_return co_await inBackground(&prepareCommit, request, repository, snapshot);
    case ShipRequest::Action::push:
        co_return co_await preparePush(request, repository, snapshot);
    // Has returned above. The case only completes the switch.
    case ShipRequest::Action::deploy:
        break;
    }
    Q_UNREACHABLE();
}
