#include "workspace/schedule/AutomationTool.h"

#include "engine/schedule/DateTexts.h"
#include "engine/schedule/TaskRequest.h"
#include "workspace/core/Core.h"
#include "workspace/schedule/Automations.h"
#include "workspace/tools/TurnTools.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;

AutomationTool::AutomationTool(Core &core, TurnTools &tools, Automations &automations)
    : m_core(core)
    , m_automations(automations)
{
    tools.add(u"automation_manage"_s,
        [this](const ToolCall &call) { return call.text(u"action") == u"list" ? list(call) : change(call); });
}

Task<QJsonObject> AutomationTool::list(ToolCall call)
{
    QStringList entries;
    for (const ScheduledTask &task : tasksIn(call.folder))
        entries.append(TaskRequest::entry(task));
    co_await call.askConsent(u"Share this project’s schedules with the model"_s, call.folder.toLocalFile());
    co_return NativeTools::textItem(entries.isEmpty() ? u"No schedules."_s : entries.join(u"\n\n"));
}

Task<QJsonObject> AutomationTool::change(ToolCall call)
{
    ScheduledTask task = TaskRequest::changed(call.arguments, tasksIn(call.folder), Date::now());
    task.folder = call.folder;

    const QString action = call.text(u"action");
    const QString nextRun =
        DateTexts::dateAndTime(task.nextRun, DateTexts::userLocale(), QTimeZone::systemTimeZoneId());
    const auto stored = [&] {
        const ScheduledTask *known = m_automations.task(task.id);
        return known ? std::optional(*known) : std::nullopt;
    };
    const std::optional<ScheduledTask> reviewed = stored();
    co_await call.askConsent(action.first(1).toUpper() + action.sliced(1) + u" automation"_s,
        call.folder.toLocalFile() + u'\n' + TaskRequest::summary(task, nextRun));
    // The user, the scheduler or another call may have changed the task while the card was open.
    const std::function<void()> requireUnchanged = [&] {
        if (stored() != reviewed)
            throw Problem(u"Schedules changed. Review again."_s);
    };
    if (action != u"delete")
        co_return NativeTools::textItem(co_await save(task, requireUnchanged));
    requireUnchanged();
    co_return NativeTools::textItem(remove(task));
}

QList<ScheduledTask> AutomationTool::tasksIn(const QUrl &folder) const
{
    const QString owner = m_core.account.automationOwner();
    QList<ScheduledTask> tasks = m_core.library.content().scheduled;
    tasks.removeIf([&](const ScheduledTask &task) { return task.folder != folder || task.owner != owner; });
    return tasks;
}

// The model tells the user that it is done, so it has to be on disk.
QString AutomationTool::remove(const ScheduledTask &task)
{
    const QList<ScheduledTask> before = m_core.library.content().scheduled;
    m_automations.deleteAutomation(task.id);
    if (m_core.library.save())
        return u"Deleted."_s;
    m_core.library.changeOutsideChats().scheduled = before;
    throw Problem(u"Could not save schedules."_s);
}

Task<QString> AutomationTool::save(ScheduledTask task, std::function<void()> check)
{
    const bool isSaved = co_await m_automations.saveAutomation(task, check);
    if (!isSaved)
        throw Problem(u"Could not save schedule. Ask the user to check the project’s access."_s);
    co_return TaskRequest::entry(task);
}
