#include "platform/DesktopPrograms.h"
#include "workspace/git/GitPanelState.h"

using namespace Qt::StringLiterals;

void GitPanelState::refresh()
{
    perform({u"Refreshing"_s});
}

void GitPanelState::initialize()
{
    perform({u"Initializing"_s}, m_repository.initialize());
}

void GitPanelState::switchBranch(const QString &name)
{
    perform({u"Switching branches"_s, u"Switched to %1"_s.arg(name)}, m_repository.switchBranch(name, false));
}

void GitPanelState::trackBranch(const QString &remoteBranch)
{
    perform({u"Checking out"_s, u"Tracking %1"_s.arg(remoteBranch)}, m_repository.trackBranch(remoteBranch));
}

void GitPanelState::fetch()
{
    perform({u"Fetching"_s, u"Fetched %1"_s.arg(m_remote)}, m_repository.fetch(m_remote));
}

static Task<> openComparison(GitRepository repository, QString remote, QString branch)
{
    const QUrl page = co_await repository.pullRequestURL(remote, branch);
    co_await DesktopPrograms::openLink(page);
}

void GitPanelState::openPullRequest()
{
    perform({u"Opening GitHub"_s}, openComparison(m_repository, m_remote, branch()));
}

void GitPanelState::createBranch()
{
    const QString name = m_forms.branch();
    perform({.label = u"Creating branch"_s, .success = u"Switched to %1"_s.arg(name), .closeForm = true},
        m_repository.switchBranch(name, true));
}

void GitPanelState::connectRemote()
{
    const QString name = m_forms.remoteName();
    perform({.label = u"Connecting"_s, .success = u"Connected %1"_s.arg(name), .closeForm = true},
        m_repository.addRemote(name, m_forms.address()));
}

void GitPanelState::saveIdentity()
{
    const auto [name, email] = m_forms.identity();
    perform({.label = u"Saving"_s, .success = u"Saved commit identity"_s, .closeForm = true},
        m_repository.setIdentity(name, email));
}

bool GitPanelState::canCommit() const
{
    const bool hasMessage = !m_forms.message().trimmed().isEmpty();
    return hasMessage && stagedCount() > 0 && !branch().isEmpty() && !m_snapshot.hasConflict();
}

void GitPanelState::commit()
{
    if (canCommit()) {
        perform({.label = u"Committing"_s, .success = u"Committed locally"_s, .clearMessage = true},
            m_repository.commit(m_forms.message(), m_snapshot));
    }
}

void GitPanelState::prepare(bool push)
{
    if (m_busy)
        return;
    begin(u"Checking remote"_s);
    m_work.start(
        askToConfirm({.push = push, .branch = branch(), .remote = m_remote, .url = {}, .head = m_snapshot.head()}));
}

Task<> GitPanelState::askToConfirm(Destination destination)
{
    try {
        const RemoteLocation remote = co_await m_repository.destination(destination.remote, destination.push);
        destination.url = remote.location;
        m_status = QString();
        // First, so that the button has the focus again which the question gives back when it closes.
        m_busy = false;
        setConfirmation(destination);
    } catch (const Problem &problem) {
        fail(problem);
        m_busy = false;
    }
}

QVariant GitPanelState::confirmation() const
{
    return toVariant(m_confirmation);
}

void GitPanelState::setConfirmation(const std::optional<Destination> &destination)
{
    m_confirmation = destination;
    emit confirmationChanged();
}

static Task<> syncAsConfirmed(GitRepository repository, GitPanelState::Destination confirmed)
{
    const RemoteLocation remote = co_await repository.destination(confirmed.remote, confirmed.push);
    const GitSnapshot now = co_await repository.snapshot();
    const bool isAsConfirmed = remote.location == confirmed.url && !now.history.isEmpty() &&
                               now.head() == confirmed.head && now.branch == confirmed.branch;
    if (!isAsConfirmed || (!confirmed.push && !now.files.isEmpty()))
        throw Problem(u"Repository changed. Review and try again."_s);
    if (confirmed.push)
        co_await repository.push(confirmed.remote, confirmed.branch, confirmed.url);
    else
        co_await repository.pull(confirmed.remote, confirmed.branch, confirmed.url);
}

void GitPanelState::sync()
{
    if (!m_confirmation)
        return;
    const Destination confirmed = *m_confirmation;
    dismissConfirmation();
    const Operation pushing{u"Pushing"_s, u"Push complete"_s}, pulling{u"Pulling"_s, u"Pull complete"_s};
    perform(confirmed.push ? pushing : pulling, syncAsConfirmed(m_repository, confirmed));
}
