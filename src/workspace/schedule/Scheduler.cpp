#include "workspace/schedule/Scheduler.h"

#include "engine/schedule/NextRun.h"
#include "platform/folderAnswers.h"
#include "platform/lookBriefly.h"
#include "platform/Sandbox.h"
#include "workspace/core/Core.h"
#include "workspace/git/Git.h"
#include "workspace/sending/TurnLaunch.h"

#include <QTimeZone>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

Scheduler::Scheduler(Core &core, Git &git, TurnLaunch &launch)
    : m_core(core)
    , m_git(git)
    , m_launch(launch)
    , m_work(core.window)
{
}

void Scheduler::startScheduler()
{
    if (m_tick.isActive())
        return;
    const auto check = [this] { runDueAutomation(Date::now()); };
    connect(&m_tick, &QTimer::timeout, this, check);
    connect(&m_tick, &QTimer::timeout, this, &Scheduler::ticked);
    connect(&m_sleep.emplace(), &SleepWatch::woke, this, check);
    // Queued, so that a message that has waited for the library goes first.
    connect(&m_core.library, &LibraryState::opened, this, check, Qt::QueuedConnection);
    m_tick.setTimerType(Qt::PreciseTimer);
    m_tick.start(15s);
    check();
}

void Scheduler::runDueAutomation(Date now)
{
    m_work.restart(u"check"_s, runDue(now));
}

static Task<bool> canStartAgent()
{
    try {
        co_await Sandbox::check();
    } catch (const Problem &) {
        co_return false;
    }
    co_return true;
}

Task<> Scheduler::runDue(Date now)
{
    const QList<ScheduledTask> &tasks = m_core.library.content().scheduled;
    if (!dueIndex(now))
        co_return;
    // The run would be lost, and that of a task that runs once for good. So it waits for the next check.
    const bool isPossible = co_await canStartAgent();
    std::optional<qsizetype> index = dueIndex(now);
    if (!index)
        co_return;
    if (!isPossible)
        co_return noteWaiting(*index);
    const QUrl folder = tasks[*index].folder;
    const bool hasAnswered = co_await folderAnswers(folder.toLocalFile());
    // The user could go on while a network was asked.
    index = dueIndex(now);
    if (!index || tasks[*index].folder != folder)
        co_return;
    if (hasAnswered && isAsSaved(tasks[*index])) {
        run(*index, now);
        co_return;
    }
    ScheduledTask &task = m_core.library.changeOutsideChats().scheduled[*index];
    task.paused = true;
    task.status = u"Review account and project"_s;
    m_core.library.saveSoon();
}

bool Scheduler::isFree() const
{
    const WindowState &window = m_core.window;
    // Behind a closed window nobody would close a sheet of Git. Only what it still does counts.
    const bool isGitShown = !window.isClosed() && (window.gitOpen() || window.cloning());
    const bool isGitFree = !isGitShown && m_git.panel()->canClose() && !m_git.clone()->isBusy();
    return m_core.library.isOpen() && !m_core.turn.isRunning() && isGitFree && !m_core.pause.isActive() &&
           !m_core.account.authenticating() && !m_core.project.picking() && m_core.approvals.access() != Access::full;
}

std::optional<qsizetype> Scheduler::dueIndex(Date now) const
{
    if (!isFree())
        return {};
    const QList<ScheduledTask> &tasks = m_core.library.content().scheduled;
    std::optional<qsizetype> earliest;
    for (qsizetype index = 0; index < tasks.size(); ++index) {
        const ScheduledTask &task = tasks[index];
        if (!task.paused && task.nextRun <= now && (!earliest || task.nextRun < tasks[*earliest].nextRun))
            earliest = index;
    }
    return earliest;
}

bool Scheduler::isAsSaved(const ScheduledTask &task) const
{
    const QString path = task.folder.toLocalFile();
    const auto &permissions = m_core.library.content().projectPermissions;
    const auto permission = permissions.find(path);
    return permission != permissions.end() && permission->created == task.projectCreated &&
           permission->fileNumber == task.projectNumber && task.owner == m_core.account.automationOwner() &&
           permission->matches(path) && isReadable(path);
}

void Scheduler::noteWaiting(qsizetype index)
{
    const QString waiting = u"Waiting for the agent’s sandbox"_s;
    if (m_core.library.content().scheduled[index].status == waiting)
        return;
    m_core.library.changeOutsideChats().scheduled[index].status = waiting;
    m_core.library.saveSoon();
}

void Scheduler::run(qsizetype index, Date now)
{
    // Ends the agent that the chat on the screen keeps.
    m_core.turn.stop();
    Library &library = m_core.library.change();
    const ScheduledTask before = library.scheduled[index];
    const ThreadInfo chat{.folder = before.folder, .name = before.name};

    ScheduledTask after = before;
    after.resultID = chat.id;
    after.status.clear();
    if (!NextRun::moveOn(after, now, QTimeZone::systemTimeZoneId())) {
        after.paused = true;
        after.status = ScheduledTask::finished;
    }
    library.scheduled[index] = after;
    library.threads.prepend(chat);
    library.threads.first().lines = {{.user = true, .text = before.prompt}, Line()};
    // A run that the file doesn't know of would be repeated after each restart.
    if (!m_core.library.save()) {
        library.threads.removeFirst();
        library.scheduled[index] = before;
        library.scheduled[index].paused = true;
        // What the window says of it is gone once there is room on the disk again.
        library.scheduled[index].status = u"Couldn’t save its chat"_s;
        return;
    }

    // Nobody watches, so nothing is approved without a question, whatever the project allows.
    ProjectPermission project = library.projectPermissions.value(chat.folder.toLocalFile());
    project.automatic = false;
    project.shellAllowed = false;
    m_core.turn.setRunProject(project);
    m_core.turn.setScheduledRun(true);
    m_launch.launch({.chat = chat, .prompt = before.prompt, .model = ChatModel::privateAI, .effort = Effort::medium});
    // They would cover what the agent asks when the user comes back. One that tells of a failure stays, or a push that
    // has failed would look done.
    if (m_git.panel()->failure().isEmpty())
        m_core.window.setGitOpen(false);
    if (m_git.clone()->failure().isEmpty())
        m_core.window.setCloning(false);
}
