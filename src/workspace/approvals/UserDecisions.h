#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

class AccessMode;
class ApprovalRouting;
struct Approval;
struct Core;

/// What the user answers to the requests of the agent. Each answer names the request that was shown, so that a late
/// press decides nothing about the next one.
class UserDecisions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    /// How far the approval of an edit reaches: this one, the rest of the chat, or all chats of the project.
    enum class EditScope { once, chat, project };
    Q_ENUM(EditScope)
    /// This very command in this chat, or all commands of the turn.
    enum class CommandScope { command, turn };
    Q_ENUM(CommandScope)

    UserDecisions(Core &core, ApprovalRouting &routing, AccessMode &mode);

    Q_INVOKABLE void decide(const QUuid &token, bool yes, EditScope scope = EditScope::once);
    Q_INVOKABLE void allowCommands(const QUuid &token, CommandScope scope);
    /// Whether allowCommands() can be offered.
    bool canGrantCommands(const QUuid &token) const;

private:
    const Approval *shown(const QUuid &token) const;
    bool areProjectsValid();
    void allow(const Approval &approval, EditScope scope);
    void deny(const Approval &approval);
    bool widenEdits(EditScope scope);
    bool rememberCommand(const Approval &approval);

    Core &m_core;
    ApprovalRouting &m_routing;
    AccessMode &m_mode;
};
