#include "workspace/schedule/ScheduleEditorState.h"

#include "base/Characters.h"
#include "engine/schedule/DateTexts.h"
#include "engine/schedule/NextRun.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"
#include "workspace/schedule/AutomationList.h"
#include "workspace/schedule/Automations.h"

#include <QTimeZone>

using namespace Qt::StringLiterals;

ScheduleEditorState::ScheduleEditorState(
    Core &core, ProjectList &projects, Automations &automations, AutomationList &list)
    : m_core(core)
    , m_projects(projects)
    , m_automations(automations)
    , m_list(list)
    , m_work(core.window)
{
    connect(&core.window, &WindowState::showingAutomationsChanged, this, &ScheduleEditorState::dismiss);
    connect(&projects, &ProjectList::projectsChanged, this, &ScheduleEditorState::projectsChanged);
    connect(this, &ScheduleEditorState::timingChanged, this, &ScheduleEditorState::changed);
    connect(this, &ScheduleEditorState::projectsChanged, this, &ScheduleEditorState::changed);
}

void ScheduleEditorState::add()
{
    const QByteArray zone = QTimeZone::systemTimeZoneId();
    const Date now = Date::now();
    const Date nine = WallTime{WallTime::at(now, zone).day, QTime(9, 0)}.moment(zone);
    const QUrl shown = m_core.project.folder();
    ScheduledTask task{.folder = shown.isEmpty() ? m_projects.projects().value(0) : shown};
    task.nextRun = NextRun::following(ScheduleFrequency::daily, nine, now, zone).value_or(task.nextRun);
    open(task);
}

void ScheduleEditorState::edit(const QUuid &id)
{
    if (const ScheduledTask *stored = m_automations.task(id))
        open(*stored);
}

void ScheduleEditorState::open(const ScheduledTask &task)
{
    m_task = task;
    m_advanced = false;
    m_failed = false;
    m_isOpen = true;
    emit timingChanged();
    emit projectsChanged();
    emit isOpenChanged();
}

void ScheduleEditorState::commit()
{
    if (valid())
        m_work.restart(u"save"_s, save());
    // The chosen time may have passed since the view last looked.
    emit changed();
}

Task<> ScheduleEditorState::save()
{
    const ScheduledTask edited = m_task;
    ScheduledTask named = edited;
    if (named.name.trimmed().isEmpty())
        named.name = Characters::first(80, named.prompt.simplified());
    const bool isSaved = co_await m_automations.saveAutomation(named);
    if (isSaved) {
        m_list.clearFilters();
        // What the user has typed while a network was asked is not saved yet.
        if (m_task == edited)
            dismiss();
    } else {
        m_failed = true;
        m_advanced = true;
    }
    emit changed();
}

void ScheduleEditorState::dismiss()
{
    m_work.stop();
    if (std::exchange(m_isOpen, false))
        emit isOpenChanged();
}

bool ScheduleEditorState::existing() const
{
    return m_automations.task(m_task.id);
}

bool ScheduleEditorState::valid() const
{
    return !m_task.folder.isEmpty() && m_task.nextRun > Date::now() && !m_task.prompt.trimmed().isEmpty();
}

QString ScheduleEditorState::message() const
{
    if (m_failed)
        return u"Couldn’t save. Check project access and try again."_s;
    if (m_task.folder.isEmpty())
        return u"Open a project before scheduling a task."_s;
    return m_task.nextRun <= Date::now() ? u"Choose a future date and time."_s : QString();
}

void ScheduleEditorState::setPrompt(const QString &prompt)
{
    if (std::exchange(m_task.prompt, prompt) != prompt)
        emit changed();
}

void ScheduleEditorState::setName(const QString &name)
{
    if (std::exchange(m_task.name, name) != name)
        emit changed();
}

void ScheduleEditorState::setPaused(bool isPaused)
{
    if (std::exchange(m_task.paused, isPaused) != isPaused)
        emit changed();
}

QStringList ScheduleEditorState::frequencies() const
{
    QStringList titles;
    for (const ScheduleFrequency frequency : allFrequencies)
        titles.append(textOf(frequency));
    return titles;
}

void ScheduleEditorState::setFrequency(int index)
{
    m_task.setFrequency(allFrequencies.at(std::size_t(index)));
    emit timingChanged();
}

QString ScheduleEditorState::timeLabel() const
{
    return DateTexts::timeLabel(
        m_task.nextRun, m_task.frequency, DateTexts::userLocale(), QTimeZone::systemTimeZoneId());
}

WallTime ScheduleEditorState::time() const
{
    return WallTime::at(m_task.nextRun, QTimeZone::systemTimeZoneId());
}

void ScheduleEditorState::setDay(int year, int month, int day)
{
    setTime({QDate(year, month, day), QTime(hour(), minute())});
}

void ScheduleEditorState::setClock(int hour, int minute)
{
    setTime({time().day, QTime(hour, minute)});
}

void ScheduleEditorState::setTime(const WallTime &chosen)
{
    if (chosen.day.isValid() && chosen.clock.isValid())
        m_task.setTime(chosen.moment(QTimeZone::systemTimeZoneId()));
    emit timingChanged();
}

QString ScheduleEditorState::localeName() const
{
    return DateTexts::userLocale().name();
}

bool ScheduleEditorState::hasTwelveHours() const
{
    return DateTexts::hasTwelveHours(DateTexts::userLocale());
}

// An empty one stands first while the task has no folder.
QList<QUrl> ScheduleEditorState::choices() const
{
    QList<QUrl> folders = m_projects.projects();
    if (m_task.folder.isEmpty() && !folders.isEmpty())
        folders.prepend({});
    else if (!m_task.folder.isEmpty() && !folders.contains(m_task.folder))
        folders.append(m_task.folder);
    return folders;
}

QStringList ScheduleEditorState::projectTitles() const
{
    QStringList titles;
    for (const QUrl &folder : choices())
        titles.append(folder.isEmpty() ? u"Select project"_s : Paths::abbreviated(folder.toLocalFile()));
    return titles;
}

void ScheduleEditorState::setProject(int index)
{
    m_task.folder = choices().value(index, m_task.folder);
    emit projectsChanged();
}
