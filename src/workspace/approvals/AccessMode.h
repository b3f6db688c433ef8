#pragma once

#include "engine/agent/Access.h"

#include <QObject>
#include <qqmlintegration.h>

class ApprovalRouting;
struct Core;

/// How much the agent may do without asking: what the user chooses, and what is remembered of it.
class AccessMode : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canChange READ canChange NOTIFY changed)
    Q_PROPERTY(bool chatOnlyEdits READ chatOnlyEdits NOTIFY changed)
    Q_PROPERTY(bool projectEditsOnly READ projectEditsOnly NOTIFY changed)
    Q_PROPERTY(bool willInterrupt READ willInterrupt NOTIFY changed)
    Q_PROPERTY(QString commandLabel READ commandLabel NOTIFY changed)

public:
    AccessMode(Core &core, ApprovalRouting &routing);

    /// Does nothing when the mode can't be changed now.
    Q_INVOKABLE void change(AccessEnum::Access access);
    /// Forgets which commands are allowed in the chat on the screen.
    Q_INVOKABLE void clearCommands();

    /// Changes the mode and remembers it for the project. Full access is never remembered.
    void set(Access access, bool shellAllowed);

    bool canChange() const;
    /// Edits are approved, but only in this chat.
    bool chatOnlyEdits() const;
    /// Edits are approved in the whole project, but commands are not.
    bool projectEditsOnly() const;
    /// The running agent was started not to ask, so asking again ends its turn.
    bool willInterrupt() const;
    /// "3 commands allowed", or empty.
    QString commandLabel() const;

signals:
    void changed();

private:
    void routeAgain();

    Core &m_core;
    ApprovalRouting &m_routing;
};
