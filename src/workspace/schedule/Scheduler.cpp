#include "workspace/schedule/Scheduler.h"

#include "engine/schedule/NextRun.h"
#include "platform/folderAnswers.h"
#include "platform/lookBriefly.h"
#include "platform/Sandbox.h"
#include "workspace/core/Core.h"
#include "workspace/sending/TurnLaunch.h"

#include <QTimeZone>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr std::chrono::seconds firstRepeat = 5min, lastRepeat = 24h;
static const QString waitingForSandbox = u"Waiting for the agent’s sandbox"_s;

Scheduler::Scheduler(Core &core, TurnLaunch &launch) : m_core(core), m_launch(launch), m_work(core.window)
{
    connect(&core.ending, &TurnEnding::ended, this, &Scheduler::repeatIfUnanswered);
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
    return m_core.library.isOpen() && !m_core.turn.isRunning() && !m_core.window.gitOpen() &&
           !m_core.window.cloning() && !m_core.pause.isActive() && !m_core.account.authenticating() &&
           !m_core.project.picking() && m_core.approvals.access() != Access::full;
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
    if (m_core.library.content().scheduled[index].status == waitingForSandbox)
        return;
    m_core.library.changeOutsideChats().scheduled[index].status = waitingForSandbox;
    m_core.library.saveSoon();
}

// The request of its only run has failed, and nobody has sent it again or moved it to another project.
static bool isUnanswered(const ThreadInfo &chat)
{
    return chat.lines.size() == 1 && !chat.lines.first().failure.isEmpty() && !chat.lines.first().previousProject;
}

// Most often there was no network. A task that repeats has its next time anyway.
void Scheduler::repeatIfUnanswered()
{
    const QUuid latest = std::exchange(m_latest, {});
    const QList<ScheduledTask> &tasks = m_core.library.content().scheduled;
    const auto task = std::ranges::find(tasks, latest, &ScheduledTask::id);
    if (task == tasks.end() || task->frequency != ScheduleFrequency::once || task->status != ScheduledTask::finished)
        return;
    const ThreadInfo *chat = m_core.library.chat(task->resultID);
    const auto wait = m_repeated.contains(latest) ? 2 * m_repeated[latest] : firstRepeat;
    if (!chat || !isUnanswered(*chat) || wait > lastRepeat) {
        m_repeated.remove(latest);
        return;
    }
    m_repeated[latest] = wait;
    const qsizetype index = task - tasks.begin();
    ScheduledTask &repeated = m_core.library.changeOutsideChats().scheduled[index];
    repeated.paused = false;
    repeated.nextRun = Date::now() + double(wait.count());
    repeated.status = chat->lines.first().failure;
    m_core.library.saveSoon();
}

// Its only run got no answer. An edited task has no status, and begins anew.
static bool isRepeated(const ScheduledTask &task)
{
    return task.frequency == ScheduleFrequency::once && !task.resultID.isNull() && !task.status.isEmpty() &&
           task.status != waitingForSandbox;
}

void Scheduler::run(qsizetype index, Date now)
{
    // Ends the agent that the chat on the screen keeps.
    m_core.turn.stop();
    m_core.composer.keepDraft();
    Library &library = m_core.library.change();
    const ScheduledTask before = library.scheduled[index];
    const QList<ThreadInfo> chats = library.threads;
    ThreadInfo chat{.folder = before.folder, .name = before.name};
    if (isRepeated(before)) {
        const auto failed = std::ranges::find(chats, before.resultID, &ThreadInfo::id);
        if (failed == chats.end() || !isUnanswered(*failed)) {
            // The user has sent the request again, or needs no answer any more.
            library.scheduled[index].paused = true;
            library.scheduled[index].status = ScheduledTask::finished;
            m_core.library.saveSoon();
            return;
        }
        chat = *failed;
        chat.lines.clear();
        // The request has gone back there. What the user has made of it stays.
        if (chat.pendingDraft == before.prompt)
            chat.pendingDraft.clear();
        library.threads.removeAt(failed - chats.begin());
    } else {
        m_repeated.remove(before.id);
    }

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
        library.threads = chats;
        library.scheduled[index] = before;
        library.scheduled[index].paused = true;
        // What the window says of it is gone once there is room on the disk again.
        library.scheduled[index].status = u"Couldn’t save its chat"_s;
        return;
    }
    if (chat.id == library.current)
        m_core.composer.restoreDraft();

    // Nobody watches, so nothing is approved without a question, whatever the project allows.
    ProjectPermission project = library.projectPermissions.value(chat.folder.toLocalFile());
    project.automatic = false;
    project.shellAllowed = false;
    m_core.turn.setRunProject(project);
    m_core.turn.setScheduledRun(true);
    m_latest = before.id;
    m_launch.launch({.chat = chat, .prompt = before.prompt, .model = ChatModel::privateAI, .effort = Effort::medium});
}
