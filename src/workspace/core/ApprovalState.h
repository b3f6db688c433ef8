#pragma once

#include "engine/agent/Access.h"
#include "engine/agent/Approval.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QUuid>

/// What the agent may do now, and what it waits for the user to allow.
class ApprovalState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(AccessEnum::Access access READ access NOTIFY accessChanged)
    Q_PROPERTY(bool hasPending READ hasPending NOTIFY pendingChanged)

public:
    /// The mode of the chat on the screen.
    Access access() const { return m_access; }
    void setAccess(Access access) { m_access = access; }

    /// The user answers the first one.
    const QList<Approval> &pending() const { return m_pending; }
    bool hasPending() const { return !m_pending.isEmpty(); }
    void setPending(const QList<Approval> &pending);

    /// The turn in which all commands are allowed.
    QUuid commandRun() const { return m_commandRun; }
    void setCommandRun(const QUuid &run) { m_commandRun = run; }

signals:
    void accessChanged();
    void pendingChanged();

private:
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(ApprovalState, Access, m_access, Access::ask, &ApprovalState::accessChanged)
    Q_OBJECT_BINDABLE_PROPERTY(ApprovalState, QUuid, m_commandRun, &ApprovalState::accessChanged)
    QList<Approval> m_pending;
};
