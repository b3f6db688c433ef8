#pragma once

#include "base/Scope.h"
#include "engine/schedule/ScheduledTask.h"
#include "engine/schedule/WallTime.h"

#include <QObject>
#include <qqmlintegration.h>

class AutomationList;
class Automations;
class ProjectList;
struct Core;

/// The task that is being edited. It is a copy: nothing reaches the library before commit().
class ScheduleEditorState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
    Q_PROPERTY(bool existing READ existing NOTIFY changed)
    Q_PROPERTY(QString prompt READ prompt WRITE setPrompt NOTIFY changed)
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
    Q_PROPERTY(bool paused READ paused WRITE setPaused NOTIFY changed)
    Q_PROPERTY(bool advanced MEMBER m_advanced NOTIFY changed)
    Q_PROPERTY(bool valid READ valid NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)

    Q_PROPERTY(QStringList frequencies READ frequencies CONSTANT)
    /// An index of `frequencies`.
    Q_PROPERTY(int frequency READ frequency WRITE setFrequency NOTIFY timingChanged)
    Q_PROPERTY(QString timeLabel READ timeLabel NOTIFY timingChanged)
    // The next run on the user's calendar and clock. Numbers, because JavaScript has its own idea of the time zone.
    Q_PROPERTY(int year READ year NOTIFY timingChanged)
    Q_PROPERTY(int month READ month NOTIFY timingChanged)
    Q_PROPERTY(int day READ day NOTIFY timingChanged)
    Q_PROPERTY(int hour READ hour NOTIFY timingChanged)
    Q_PROPERTY(int minute READ minute NOTIFY timingChanged)
    Q_PROPERTY(QString localeName READ localeName CONSTANT)
    Q_PROPERTY(bool hasTwelveHours READ hasTwelveHours CONSTANT)

    /// What the project picker offers. Empty when there is nothing to choose.
    Q_PROPERTY(QStringList projects READ projectTitles NOTIFY projectsChanged)
    /// An index of `projects`.
    Q_PROPERTY(int project READ project WRITE setProject NOTIFY projectsChanged)

public:
    ScheduleEditorState(Core &core, ProjectList &projects, Automations &automations, AutomationList &list);

    /// Opens with a new task for the next nine o'clock.
    Q_INVOKABLE void add();
    Q_INVOKABLE void edit(const QUuid &task);
    /// Stores the task and closes. When that is refused it stays open and says so.
    Q_INVOKABLE void commit();
    Q_INVOKABLE void dismiss();

    bool isOpen() const { return m_isOpen; }
    bool existing() const;
    bool valid() const;
    /// Why the task can't be saved, where the user would not see it.
    QString message() const;

    QString prompt() const { return m_task.prompt; }
    void setPrompt(const QString &prompt);
    QString name() const { return m_task.name; }
    void setName(const QString &name);
    bool paused() const { return m_task.paused; }
    void setPaused(bool isPaused);

    QStringList frequencies() const;
    int frequency() const { return int(m_task.frequency); }
    void setFrequency(int index);
    QString timeLabel() const;
    /// January is 1.
    Q_INVOKABLE void setDay(int year, int month, int day);
    Q_INVOKABLE void setClock(int hour, int minute);

    QStringList projectTitles() const;
    int project() const { return int(choices().indexOf(m_task.folder)); }
    void setProject(int index);

signals:
    void isOpenChanged();
    void changed();
    void timingChanged();
    void projectsChanged();

private:
    void open(const ScheduledTask &task);
    Task<> save();
    QList<QUrl> choices() const;
    WallTime time() const;
    void setTime(const WallTime &chosen);
    int year() const { return time().day.year(); }
    int month() const { return time().day.month(); }
    int day() const { return time().day.day(); }
    int hour() const { return time().clock.hour(); }
    int minute() const { return time().clock.minute(); }
    QString localeName() const;
    bool hasTwelveHours() const;

    Core &m_core;
    ProjectList &m_projects;
    Automations &m_automations;
    AutomationList &m_list;
    ScheduledTask m_task;
    bool m_isOpen = false;
    bool m_advanced = false;
    bool m_failed = false;
    Scope m_work;
};
