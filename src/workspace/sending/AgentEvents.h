#pragma once

#include "engine/agent/SavedFile.h"
#include "engine/agent/ToolInput.h"

#include <QObject>

class Agent;
class ApprovalRouting;
class SitePreview;
class TurnPreview;
struct Approval;
struct Core;

/// Shows what the agent does in the chat that it answers.
class AgentEvents : public QObject
{
    Q_OBJECT

public:
    AgentEvents(Core &core, SitePreview &site, ApprovalRouting &routing, TurnPreview &preview);

    /// Until the agent is disconnected.
    void follow(Agent &agent);

private:
    void fail(const QString &sentence);
    void showStatus(const QString &status);
    void addText(const QString &piece);
    void beginActivity(const QString &text);
    void beginTool(const QString &id, const QString &text, const ToolInput &input);
    void showActivity(const QString &title);
    void failTool(const QString &id, const QString &problem);
    void finishTool(const QString &id);
    void showThinking();
    void noteSaved(const SavedFile &file);
    void ask(const Approval &approval);

    Core &m_core;
    SitePreview &m_site;
    ApprovalRouting &m_routing;
    TurnPreview &m_preview;
};
