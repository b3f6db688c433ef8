#pragma once

#include "base/Scope.h"

#include <QObject>

class ApprovalRouting;
class ProjectGuard;
class Turn;
class TurnEnding;
class WindowState;
struct PreviewBuild;

/// Rebuilds the offline preview of a React project when a turn has changed its sources, before the turn ends.
class TurnPreview : public QObject
{
    Q_OBJECT

public:
    TurnPreview(WindowState &window, Turn &turn, TurnEnding &ending, ProjectGuard &guard, ApprovalRouting &approvals);

    /// The agent has done its part.
    void finish();

private:
    bool isOutOfDate(const QString &folder) const;
    Task<> rebuild(QString folder);
    void finishAfter(const PreviewBuild &build);

    Turn &m_turn;
    TurnEnding &m_ending;
    ProjectGuard &m_guard;
    ApprovalRouting &m_approvals;
    Scope m_work;
};
