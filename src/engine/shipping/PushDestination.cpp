/*
 * Finds the remote and the branch for a push, from the request first and from git's settings where
 * the request is silent. The remote is settled before the branch, because the branch settings are
 * read for that remote. When either stays open, the result is a question that carries the original
 * request; answering() fills in one field, and the completed request can go through resolve()
 * again.
 */
#include "engine/shipping/PushDestination.h"

#include "base/Problem.h"

using namespace Qt::StringLiterals;

ShipRequest DestinationQuestion::answering(const QString &answer) const
{
    ShipRequest completed = request;
    if (field == Field::remote) {
        if (!options.contains(answer))
            throw Problem(u"Choose a configured remote."_s);
        completed.remote = answer;
    } else {
        // Unlike a remote, the branch need not be among the options. Only its form is checked.
        if (!ShipRequest::validBranch(answer))
            throw Problem(u"Enter an exact branch name."_s);
        completed.branch = answer;
    }
    return completed;
}

// "main" for "origin/main" and "origin"; std::nullopt when it lies on another remote.
static std::optional<QString> branchOn(const QString &remote, const QString &name)
{
    return name.startsWith(remote + u'/') ? std::optional(name.sliced(remote.size() + 1)) : std::nullopt;
}

// A branch like "origin/main" names its remote too.
static PushDestination namedIn(const ShipRequest &request, const QStringList &remotes)
{
    // A remote given on its own ends the search, and the branch then stays whole. Without one,
    // "feature/x" also stays whole unless a remote is called "feature".
    for (const QString &remote : request.remote.isEmpty() ? remotes : QStringList()) {
        if (const std::optional<QString> branch = branchOn(remote, request.branch))
            return {remote, *branch};
    }
    return {request.remote, request.branch};
}

static Task<QString> configuredRemote(GitRepository repository, GitSnapshot snapshot)
{
    // Git's own order: the branch's pushRemote, then pushDefault, then the branch's remote.
    // Without a current branch only pushDefault is left.
    QStringList keys{u"remote.pushDefault"_s};
    if (!snapshot.branch.isEmpty()) {
        keys.prepend(u"branch.%1.pushRemote"_s.arg(snapshot.branch));
        keys.append(u"branch.%1.remote"_s.arg(snapshot.branch));
    }
    for (const QString &key : keys) {
        const std::optional<QString> remote = co_await repository.configValue(key);
        if (remote)
            co_return *remote;
    }
    // With several remotes and no setting the result is empty, which leads to the question.
    co_return snapshot.remotes.size() == 1 ? snapshot.remotes.first() : QString();
}

// Empty when the settings give no clear answer.
static Task<QString> configuredBranch(GitRepository repository, GitSnapshot snapshot, QString remote)
{
    const std::optional<QString> setting = co_await repository.configValue(u"push.default"_s);
    const std::optional<QString> mapping = co_await repository.configValue(u"remote.%1.push"_s.arg(remote));
    // A push mapping of the remote can send the branch elsewhere, so the rules below would not
    // hold.
    if (snapshot.branch.isEmpty() || mapping)
        co_return QString();
    // An unset push.default counts as "upstream". For a branch "work" that follows "origin/main",
    // "upstream" gives "main", "current" gives "work", and "simple" gives nothing because the
    // names differ.
    const QString mode = setting.value_or(u"upstream"_s).toLower();
    if (mode == u"current")
        co_return snapshot.branch;
    const QString upstream = branchOn(remote, snapshot.upstream).value_or(QString());
    const bool isClear =
        mode == u"upstream" || mode == u"tracking" || (mode == u"simple" && upstream == snapshot.branch);
    co_return isClear ? upstream : QString();
}

static DestinationQuestion branchQuestion(
    const ShipRequest &request, const GitSnapshot &snapshot, const QString &remote)
{
    QStringList branches;
    for (const QString &name : snapshot.remoteBranches) {
        if (const auto branch = branchOn(remote, name); branch && ShipRequest::validBranch(*branch))
            branches += *branch;
    }
    return {DestinationQuestion::Field::branch, u"Which existing branch on %1 should receive this push?"_s.arg(remote),
        branches, request};
}

Task<std::variant<PushDestination, DestinationQuestion>> PushDestination::resolve(
    ShipRequest request, GitRepository repository, GitSnapshot snapshot)
{
    if (snapshot.remotes.isEmpty())
        throw Problem(u"Connect a repository first. Say “Connect to” followed by its GitHub URL."_s);
    QStringList remotes = snapshot.remotes;
    remotes.removeIf(std::not_fn(&RemoteLocation::isValidName));

    PushDestination destination = namedIn(request, snapshot.remotes);
    if (destination.remote.isEmpty())
        destination.remote = co_await configuredRemote(repository, snapshot);
    else if (!remotes.contains(destination.remote))
        throw Problem(u"Remote %1 is not configured in this project."_s.arg(destination.remote));
    // Only a remote from the settings can fail here. The user didn't name it, so this is a
    // question and not a Problem.
    if (!remotes.contains(destination.remote)) {
        co_return DestinationQuestion{
            DestinationQuestion::Field::remote, u"Which remote should I push to?"_s, remotes, request};
    }

    if (destination.branch.isEmpty())
        destination.branch = co_await configuredBranch(repository, snapshot, destination.remote);
    if (destination.branch.isEmpty())
        co_return branchQuestion(request, snapshot, destination.remote);
    if (!ShipRequest::validBranch(destination.branch))
        throw Problem(u"Invalid destination branch."_s);
    co_return destination;
}
