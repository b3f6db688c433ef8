#pragma once

#include "base/Date.h"
#include "base/Scope.h"
#include "platform/SleepWatch.h"

#include <QTimer>

#include <optional>

class Git;
class TurnLaunch;
struct Core;
struct ScheduledTask;

/// Starts the tasks whose time has come, one at a time, each in a new chat.
class Scheduler : public QObject
{
    Q_OBJECT

public:
    Scheduler(Core &core, Git &git, TurnLaunch &launch);

    /// From now on it looks every 15 seconds, when the library opens and when the computer wakes. A second call does
    /// nothing.
    void startScheduler();
    /// Runs the task that has waited longest, unless the user is in the middle of something. One whose folder or
    /// account is no longer the one it was saved for is paused instead.
    void runDueAutomation(Date now);

signals:
    /// Another 15 seconds have passed.
    void ticked();

private:
    Task<> runDue(Date now);
    bool isFree() const;
    std::optional<qsizetype> dueIndex(Date now) const;
    bool isAsSaved(const ScheduledTask &task) const;
    void run(qsizetype index, Date now);
    void noteWaiting(qsizetype index);

    Core &m_core;
    Git &m_git;
    TurnLaunch &m_launch;
    QTimer m_tick;
    std::optional<SleepWatch> m_sleep;
    Scope m_work;
};
