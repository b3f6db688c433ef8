#pragma once

#include "base/RecordList.h"
#include "engine/agent/Access.h"
#include "engine/agent/Approval.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QUuid>

/// A request of the agent as the user sees it.
struct ApprovalCard
{
    /// The request's token.
    QUuid id;
    QString title;
    /// The whole command, or the change from its first hunk.
    QString details;
    /// "execute", "edit" or another.
    QString kind;
    /// The change of one file of the project.
    bool projectEdit = false;

    bool operator==(const ApprovalCard &) const = default;
};
BOOST_DESCRIBE_STRUCT(ApprovalCard, (), (id, title, details, kind, projectEdit))

/// What the agent may do now, and what it waits for the user to allow.
class ApprovalState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(AccessEnum::Access access READ access NOTIFY accessChanged)
    /// The requests that wait, each an ApprovalCard.
    Q_PROPERTY(QAbstractItemModel *cards READ cards CONSTANT)
    Q_PROPERTY(bool hasPending READ hasPending NOTIFY pendingChanged)

public:
    /// The mode of the chat on the screen.
    Access access() const { return m_access; }
    void setAccess(Access access) { m_access = access; }

    /// The user answers the first one.
    const QList<Approval> &pending() const { return m_pending; }
    bool hasPending() const { return !m_pending.isEmpty(); }
    void setPending(const QList<Approval> &pending);
    QAbstractItemModel *cards() { return &m_cards; }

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
    RecordList<ApprovalCard> m_cards;
};
