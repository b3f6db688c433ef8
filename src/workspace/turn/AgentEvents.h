#pragma once

#include "engine/agent/SavedFile.h"
#include "engine/agent/ToolInput.h"

#include <QObject>

class Agent;
class ApprovalRouting;
class CurrentProject;
class RightPane;
class Turn;
class TurnEnding;
class TurnPreview;
struct Approval;

/// Shows what the agent does in the chat that it answers.
class AgentEvents : public QObject
{
    Q_OBJECT

public:
    AgentEvents(CurrentProject &project, Turn &turn, RightPane &pane, TurnEnding &ending, ApprovalRouting &approvals,
        TurnPreview &preview);

    /// Until the agent is let go.
    void follow(Agent &agent);

private:
    void addText(const QString &piece);
    void beginActivity(const QString &text);
    void beginTool(const QString &id, const QString &text, const ToolInput &input);
    void showActivity(const QString &title);
    void failTool(const QString &id);
    void finishTool(const QString &id);
    void noteSaved(const SavedFile &file);
    void ask(const Approval &approval);

    CurrentProject &m_project;
    Turn &m_turn;
    RightPane &m_pane;
    TurnEnding &m_ending;
    ApprovalRouting &m_approvals;
    TurnPreview &m_preview;
};
