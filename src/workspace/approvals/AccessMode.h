#pragma once

#include "base/Scope.h"
#include "engine/agent/Access.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

class ApprovalRouting;
struct Core;

/// How much the agent may do without asking: what the user chooses, and what is remembered of it.
class AccessMode : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canChange READ canChange NOTIFY changed)
    Q_PROPERTY(bool canBeFull READ canBeFull NOTIFY changed)
    Q_PROPERTY(QString editsLabel READ editsLabel NOTIFY changed)
    Q_PROPERTY(bool willInterrupt READ willInterrupt NOTIFY changed)
    Q_PROPERTY(QString commandLabel READ commandLabel NOTIFY changed)
    Q_PROPERTY(QString label READ label NOTIFY changed)

public:
    AccessMode(Core &core, ApprovalRouting &routing);

    /// Does nothing when the mode can't be changed now.
    Q_INVOKABLE void change(AccessEnum::Access access);
    /// The user has confirmed full access, for the `accessContext` in which it was asked. In another it does nothing.
    Q_INVOKABLE void grantFull(const QUuid &context);
    /// Forgets which commands are allowed in the chat on the screen.
    Q_INVOKABLE void clearCommands();

    /// Changes the mode and remembers it for the project. Full access is never remembered.
    void set(Access access, bool shellAllowed);

    bool canChange() const;
    /// Full access needs a project, and begins only between turns.
    bool canBeFull() const;
    /// Edits are approved, but only in this chat.
    bool chatOnlyEdits() const;
    /// Edits are approved in the whole project, but commands are not.
    bool projectEditsOnly() const;
    /// Names whichever of these two holds. Empty when neither does.
    QString editsLabel() const;
    /// The running agent was started not to ask, so asking again ends its turn.
    bool willInterrupt() const;
    /// "3 commands allowed", or empty.
    QString commandLabel() const;
    /// What is allowed now, in a few words.
    QString label() const;
    Q_INVOKABLE static QString nameOf(AccessEnum::Access access) { return accessName(access); }

signals:
    void changed();

private:
    Task<> changeOnceAnswered(Access access);
    void changeNow(Access access);
    void routeAgain();

    Core &m_core;
    ApprovalRouting &m_routing;
    Scope m_work;
};
