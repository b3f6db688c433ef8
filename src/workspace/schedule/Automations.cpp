#include "workspace/schedule/Automations.h"

#include "engine/schedule/NextRun.h"
#include "platform/folderAnswers.h"
#include "platform/FolderIdentity.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

#include <QTimeZone>

#include <algorithm>

using namespace Qt::StringLiterals;

// A task runs unwatched, so only in a folder that is known to be the same. Without a birth time none ever is.
static QString whyNotScheduled(const ScheduledTask &task, bool hasAnswered)
{
    const auto folder = hasAnswered ? FolderIdentity::of(task.folder.toLocalFile()) : std::nullopt;
    return folder && !folder->created ? u"Tasks can’t be scheduled on this project’s file system"_s
                                      : u"Open the project folder to reconnect it before scheduling"_s;
}

Automations::Automations(Core &core, Chats &chats) : m_core(core), m_chats(chats), m_work(core.window) {}

void Automations::showAutomations()
{
    m_core.computer.revoke();
    m_core.window.showAutomations(true);
}

const ScheduledTask *Automations::task(const QUuid &id) const
{
    const QList<ScheduledTask> &tasks = m_core.library.content().scheduled;
    const auto found = std::ranges::find(tasks, id, &ScheduledTask::id);
    return found == tasks.end() ? nullptr : &*found;
}

Task<bool> Automations::saveAutomation(ScheduledTask task, std::function<void()> check)
{
    task.name = task.name.simplified();
    task.prompt = task.prompt.trimmed();
    const bool hasAnswered = co_await folderAnswers(task.folder.toLocalFile());
    check();
    if (task.name.isEmpty() || task.prompt.isEmpty() || !hasAnswered || !stamp(task)) {
        m_core.window.warn(whyNotScheduled(task, hasAnswered));
        co_return false;
    }
    const QByteArray zone = QTimeZone::systemTimeZoneId();
    if (task.frequency == ScheduleFrequency::weekdays && NextRun::isWeekend(task.nextRun, zone))
        std::ignore = NextRun::moveOn(task, task.nextRun, zone);
    // It may have run since this copy was taken.
    if (const ScheduledTask *stored = this->task(task.id))
        task.resultID = stored->resultID;

    const QList<ScheduledTask> before = m_core.library.content().scheduled;
    store(task);
    if (m_core.library.save())
        co_return true;
    m_core.library.changeOutsideChats().scheduled = before;
    co_return false;
}

void Automations::deleteAutomation(const QUuid &id)
{
    m_core.library.changeOutsideChats().scheduled.removeIf([&](const ScheduledTask &task) { return task.id == id; });
    m_core.library.saveSoon();
}

void Automations::toggleAutomation(const QUuid &id)
{
    const ScheduledTask *stored = task(id);
    if (!stored)
        return;
    if (stored->paused) {
        m_work.start(resume(id, stored->folder));
        return;
    }
    ScheduledTask paused = *stored;
    paused.paused = true;
    store(paused);
    m_core.library.saveSoon();
}

void Automations::openAutomationResult(const QUuid &id)
{
    const ScheduledTask *stored = task(id);
    if (const ThreadInfo *chat = stored ? m_core.library.chat(stored->resultID) : nullptr)
        m_chats.select(QUuid(chat->id));
    else
        m_core.window.warn(u"The task chat is no longer available"_s);
}

Task<> Automations::resume(QUuid id, QUrl folder)
{
    const bool hasAnswered = co_await folderAnswers(folder.toLocalFile());
    // It may have been edited or deleted while a network was asked.
    const ScheduledTask *stored = task(id);
    if (!stored || !stored->paused || stored->folder != folder)
        co_return;
    ScheduledTask resumed = *stored;
    const Date now = Date::now();
    if (resumed.nextRun <= now && !NextRun::moveOn(resumed, now, QTimeZone::systemTimeZoneId())) {
        m_core.window.warn(u"Edit this task to choose a new time"_s);
    } else if (!hasAnswered || !stamp(resumed)) {
        m_core.window.warn(whyNotScheduled(resumed, hasAnswered));
    } else {
        resumed.paused = false;
        store(resumed);
        m_core.library.saveSoon();
    }
}

// False when the task's folder is not one that the user has opened.
bool Automations::stamp(ScheduledTask &task)
{
    const QString path = task.folder.toLocalFile();
    const auto &permissions = m_core.library.content().projectPermissions;
    const auto permission = permissions.find(path);
    if (permission == permissions.end() || !permission->matches(path))
        return false;
    task.projectCreated = permission->created;
    task.projectNumber = permission->fileNumber;
    task.owner = m_core.account.automationOwner();
    task.status.clear();
    return true;
}

void Automations::store(const ScheduledTask &task)
{
    QList<ScheduledTask> &tasks = m_core.library.changeOutsideChats().scheduled;
    if (const auto stored = std::ranges::find(tasks, task.id, &ScheduledTask::id); stored != tasks.end())
        *stored = task;
    else
        tasks.append(task);
}
