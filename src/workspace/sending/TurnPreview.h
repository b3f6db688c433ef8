#pragma once

#include "base/Scope.h"

#include <QObject>

class ApprovalRouting;
struct Core;
struct PreviewBuild;

/// Rebuilds the offline preview of a React project when a turn has changed its sources, before the turn ends.
class TurnPreview : public QObject
{
    Q_OBJECT

public:
    TurnPreview(Core &core, ApprovalRouting &routing);

    /// The agent has done its part.
    void finish();

private:
    bool isOutOfDate(const QString &folder) const;
    Task<> rebuild(QString folder);
    void finishAfter(const PreviewBuild &build);

    Core &m_core;
    ApprovalRouting &m_routing;
    Scope m_work;
};
