#pragma once

#include "engine/agent/Approval.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QVariant>

class UserDecisions;
struct Core;

/// The request that the approval card shows: the first that waits, while its chat is on the screen.
///
/// After a request has left, it is still described here until the next arrives, so that its card can fade out.
class ShownApproval : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isShown READ isShown NOTIFY changed)
    Q_PROPERTY(QVariant token READ token NOTIFY changed)
    Q_PROPERTY(Kind kind READ kind NOTIFY changed)
    /// In one line. Empty when it would only repeat the details.
    Q_PROPERTY(QString title READ title NOTIFY changed)
    /// The whole command, or the change from its first hunk, as textOnCard() gives it.
    Q_PROPERTY(QString details READ details NOTIFY changed)
    /// True unless this changes only a file of the project, which the list of changes shows afterwards.
    Q_PROPERTY(bool mustBeRead READ mustBeRead NOTIFY changed)
    /// With this one.
    Q_PROPERTY(int pendingCount READ pendingCount NOTIFY changed)
    /// Edits can be allowed for the chat or the project.
    Q_PROPERTY(bool canRemember READ canRemember NOTIFY changed)
    Q_PROPERTY(bool canGrantCommands READ canGrantCommands NOTIFY changed)

public:
    enum Kind { Edit, Execute, Other };
    Q_ENUM(Kind)

    ShownApproval(Core &core, const UserDecisions &decisions);

    bool isShown() const { return m_isShown; }
    QUuid token() const { return m_request.token; }
    Kind kind() const;
    QString title() const;
    QString details() const { return m_details; }
    bool mustBeRead() const { return !m_request.projectEdit; }
    int pendingCount() const { return m_pendingCount; }
    bool canRemember() const { return m_canRemember; }
    bool canGrantCommands() const { return m_canGrantCommands; }

signals:
    /// The request was answered or withdrawn, or its chat is out of sight. The properties still describe it.
    void left();
    void changed();
    /// A request needs a fresh card.
    void arrived();

private:
    void refresh();

    Core &m_core;
    const UserDecisions &m_decisions;
    bool m_isShown = false;
    Approval m_request;
    QString m_details;
    int m_pendingCount = 0;
    bool m_canRemember = false;
    bool m_canGrantCommands = false;
};
