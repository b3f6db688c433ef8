#include "workspace/git/GitPanelState.h"

#include "base/Cell.h"
#include "base/Timing.h"
#include "workspace/core/Core.h"
#include "workspace/git/warningOfPrograms.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

GitPanelState::GitPanelState(Core &core) : m_core(core), m_work(core.window)
{
    connect(&core.window, &WindowState::layersChanged, this, &GitPanelState::followSheet);
    connect(&core.turn, &Turn::statusChanged, this, &GitPanelState::stateChanged);
    connect(&core.project, &CurrentProject::filesChanged, this, &GitPanelState::lookAgain);
    connect(this, &GitPanelState::stateChanged, &m_review, [this] { m_review.setBusy(!canAct()); });
    connect(this, &GitPanelState::snapshotChanged, this, &GitPanelState::canCommitChanged);
    connect(&m_forms, &GitForms::textChanged, this, &GitPanelState::canCommitChanged);
    connect(&m_review, &GitReview::stageRequested, this, [this](const QByteArrayList &paths) {
        perform({.label = u"Staging"_s, .paths = paths}, m_repository.stage(paths));
    });
    connect(&m_review, &GitReview::unstageRequested, this,
        [this](const QByteArrayList &paths) { perform({u"Unstaging"_s}, m_repository.unstage(paths)); });
}

bool GitPanelState::isTurnRunning() const
{
    return m_core.turn.isRunning();
}

void GitPanelState::setRemote(const QString &remote)
{
    m_remote = remote;
    emit snapshotChanged();
}

QString GitPanelState::upstream() const
{
    return m_snapshot.upstream.startsWith(m_remote + u'/') ? m_snapshot.upstream : QString();
}

QString GitPanelState::note() const
{
    if (m_snapshot.initialized && branch().isEmpty())
        return u"To commit, switch to a branch or create one. A rebase is finished in a terminal."_s;
    return m_warning;
}

void GitPanelState::followSheet()
{
    if (m_isShown == m_core.window.gitOpen())
        return;
    m_isShown = !m_isShown;
    if (m_isReadOverdue) {
        m_work.stop();
        end();
    }
    // A sheet that comes back before the action has ended shows that action.
    if (m_busy)
        return;
    m_work.stop(u"others"_s);
    dismissConfirmation();
    show({});
    m_forms.reset();
    // An automation may have closed the sheet, and while it runs nobody can commit.
    if (m_isShown ? folder() != m_core.project.path() : !isTurnRunning())
        m_forms.clearMessage();
    m_status = QString();
    m_failure = QString();
    if (!m_isShown)
        return;
    m_repository = GitRepository(m_core.project.path());
    emit snapshotChanged();
    perform({u"Reading repository"_s});
}

bool GitPanelState::isProjectConnected() const
{
    const CurrentProject &project = m_core.project;
    if (!project.hasFolder() || project.path() != folder() || project.needsReconnect())
        return false;
    const std::optional<ProjectPermission> permission = project.permission();
    return !permission || permission->matches(folder());
}

void GitPanelState::perform(const Operation &operation, std::optional<Task<>> action)
{
    if (m_busy)
        return;
    if (!isProjectConnected()) {
        m_failure = u"Reconnect this project before using Git."_s;
        return;
    }
    begin(operation.label);
    m_work.start(run(operation, std::move(action)));
}

void GitPanelState::begin(const QString &label)
{
    m_work.stop(u"others"_s);
    m_status = label;
    m_failure = QString();
    m_busy = true;
}

void GitPanelState::end()
{
    m_work.stop(u"overdue"_s);
    m_busy = false;
    m_isReadOverdue = false;
    m_hasTouchedFiles = true;
    m_core.project.touchFiles();
}

Task<> GitPanelState::run(Operation operation, std::optional<Task<>> action)
{
    try {
        if (action)
            co_await std::move(*action);
        succeed(operation);
    } catch (const Problem &problem) {
        fail(problem);
    }
    m_work.restart(u"overdue"_s, noteOverdueRead());
    try {
        co_await read();
        // After a failure the lists can be long, and the user has heard of it.
        if (failure().isEmpty())
            requireStaged(operation.paths);
    } catch (const Problem &problem) {
        fail(problem);
    }
    // Only now, so that the header says what is being done for as long as the panel is busy.
    if (failure().isEmpty())
        m_status = operation.success;
    end();
}

void GitPanelState::requireStaged(const QByteArrayList &paths)
{
    QStringList left;
    for (const GitFile &file : std::as_const(m_snapshot.files)) {
        // A log can have grown again meanwhile.
        if (!file.staged && paths.contains(file.pathBytes))
            left += nameOnOneLine(file.path);
    }
    if (!left.isEmpty())
        throw Problem(u"Still unstaged: %1. Try it with Git in a terminal."_s.arg(left.join(", "_L1)));
}

Task<> GitPanelState::noteOverdueRead()
{
    co_await delay(3s);
    m_isReadOverdue = true;
}

void GitPanelState::succeed(const Operation &operation)
{
    if (operation.clearMessage)
        m_forms.clearMessage();
    if (operation.closeForm) {
        if (m_forms.shown() == GitForms::Kind::remote)
            setRemote(m_forms.remoteName());
        m_forms.finish();
    }
}

// The first failure stays, because a later one is mostly its consequence.
void GitPanelState::fail(const Problem &problem)
{
    if (failure().isEmpty())
        m_failure = problem.sentence();
    m_status = QString();
}

Task<GitSnapshot> GitPanelState::readSnapshot()
{
    const GitSnapshot snapshot = co_await m_repository.snapshot();
    m_warning.clear();
    if (snapshot.initialized)
        m_warning = co_await warningOfPrograms(m_core, m_repository);
    co_return snapshot;
}

void GitPanelState::lookAgain()
{
    if (!std::exchange(m_hasTouchedFiles, false) && m_isShown && m_hasSnapshot && canAct() && isProjectConnected())
        m_work.restart(u"others"_s, followOthers());
}

Task<> GitPanelState::followOthers()
{
    try {
        const GitSnapshot snapshot = co_await readSnapshot();
        // What the user looks at stays, also when it was only the first in the list.
        m_review.select(m_review.currentRow());
        if (snapshot != m_snapshot)
            show(snapshot);
        m_review.patch()->readAgain();
    } catch (const Problem &) {
        // Nobody has asked. The user's next action says what is wrong.
    }
}

Task<> GitPanelState::read()
{
    const GitSnapshot snapshot = co_await readSnapshot();
    try {
        if (snapshot.initialized && m_forms.shown() != GitForms::Kind::identity)
            m_forms.showIdentity(co_await m_repository.identity());
    } catch (const Problem &problem) {
        fail(problem);
    }
    // Last, so that the panel is drawn once, and not first without its form and disabled.
    show(snapshot);
}

static QString likeliestRemote(const GitSnapshot &snapshot)
{
    for (const QString &remote : snapshot.remotes) {
        if (snapshot.upstream.startsWith(remote + u'/'))
            return remote;
    }
    return snapshot.remotes.contains("origin"_L1) ? u"origin"_s : snapshot.remotes.value(0);
}

void GitPanelState::show(const std::optional<GitSnapshot> &snapshot)
{
    m_hasSnapshot = snapshot.has_value();
    m_snapshot = snapshot.value_or(GitSnapshot());
    if (!m_snapshot.remotes.contains(m_remote))
        m_remote = likeliestRemote(m_snapshot);
    m_review.show(m_snapshot);
    emit snapshotChanged();
}
