#pragma once

#include <QDateTime>
#include <QObject>
#include <qqmlintegration.h>
#include <QVariantMap>

class Approvals;
class CurrentProject;
class LibraryState;
class ProjectGuard;
class RightPane;
class Turn;
class WindowState;

/// What the transcript shows of tool calls beside what is stored with them: which wait for the user, and since when
/// each command runs.
class ActivitySteps : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QStringList pending READ pendingStepIDs NOTIFY changed)
    /// Dates by the ids of the steps.
    Q_PROPERTY(QVariantMap commandStarts READ runningCommandStarts NOTIFY changed)

public:
    ActivitySteps(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project, Turn &turn,
        RightPane &pane, ProjectGuard &guard);

    QStringList pendingStepIDs() const;
    QVariantMap runningCommandStarts() const;

    /// Shows a file that a step names, relative to the project.
    Q_INVOKABLE void openActivityFile(const QString &path);

signals:
    void changed();

private:
    WindowState &m_window;
    Approvals &m_approvals;
    CurrentProject &m_project;
    Turn &m_turn;
    RightPane &m_pane;
    ProjectGuard &m_guard;
};
