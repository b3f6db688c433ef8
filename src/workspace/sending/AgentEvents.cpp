#include "workspace/sending/AgentEvents.h"

#include "engine/agent/Agent.h"
#include "engine/agent/AgentConfig.h"
#include "engine/library/ThreadInfo.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/core/Core.h"
#include "workspace/preview/SitePreview.h"
#include "workspace/sending/TurnPreview.h"
#include "workspace/tools/ToolPrompts.h"

#include <algorithm>

using namespace Qt::StringLiterals;

AgentEvents::AgentEvents(Core &core, SitePreview &site, ApprovalRouting &routing, TurnPreview &preview)
    : m_core(core)
    , m_site(site)
    , m_routing(routing)
    , m_preview(preview)
{
}

void AgentEvents::follow(Agent &agent)
{
    connect(&agent, &Agent::text, this, &AgentEvents::addText);
    connect(&agent, &Agent::activity, this, &AgentEvents::beginActivity);
    connect(&agent, &Agent::toolBegan, this, [this](const QString &id) {
        if (Line *reply = m_core.turn.changeReply())
            m_core.turn.writer.beginTool(*reply, id);
    });
    connect(&agent, &Agent::tool, this, &AgentEvents::beginTool);
    connect(&agent, &Agent::toolFailed, this, &AgentEvents::failTool);
    connect(&agent, &Agent::toolFinished, this, &AgentEvents::finishTool);
    connect(&agent, &Agent::saved, this, &AgentEvents::noteSaved);
    connect(&agent, &Agent::permission, this, &AgentEvents::ask);
    connect(&agent, &Agent::failed, this, &AgentEvents::fail);
    connect(&agent, &Agent::finished, &m_preview, &TurnPreview::finish);
}

// The agent that a chat keeps can send an update after the turn's end. A status would make the turn seem to run again.
void AgentEvents::showStatus(const QString &status)
{
    if (m_core.turn.isRunning())
        m_core.turn.setStatus(status);
}

// Between two turns nobody waits for the agent, and the next request gets another one.
void AgentEvents::fail(const QString &sentence)
{
    if (m_core.turn.isRunning())
        m_core.ending.fail(sentence);
}

void AgentEvents::addText(const QString &piece)
{
    Line *reply = piece.isEmpty() ? nullptr : m_core.turn.changeReply();
    if (!reply)
        return;
    showStatus(u"Writing response"_s);
    m_core.turn.writer.addText(*reply, piece);
}

void AgentEvents::beginActivity(const QString &text)
{
    const QString title = m_core.turn.writer.shortTitle(text);
    if (title.isEmpty())
        return;
    if (Line *reply = m_core.turn.changeReply())
        m_core.turn.writer.addActivity(*reply, title);
    showActivity(title);
}

void AgentEvents::beginTool(const QString &id, const QString &text, const ToolInput &input)
{
    const QString title = m_core.turn.writer.shortTitle(text);
    if (title.isEmpty())
        return;
    if (Line *reply = m_core.turn.changeReply())
        m_core.turn.writer.addTool(*reply, id, title, input);
    showActivity(title);
}

void AgentEvents::showActivity(const QString &title)
{
    showStatus(title);
    m_core.turn.record(title);
    m_core.project.touchFiles();
}

void AgentEvents::failTool(const QString &id, const QString &problem)
{
    using Outcome = Line::Step::Outcome;
    const ToolRequest request;
    if (problem.endsWith(AgentConfig::unasked))
        m_routing.noteBlocked(id, problem.chopped(AgentConfig::unasked.size()));
    else
        m_core.turn.markTool(id, problem == request.refusal  ? Outcome::denied
                                 : problem == request.expiry ? Outcome::stopped
                                                             : Outcome::failed);
    m_routing.forget(id);
    showThinking();
}

void AgentEvents::finishTool(const QString &id)
{
    m_routing.forget(id);
    Line *reply = m_core.turn.changeReply();
    if (reply && m_core.turn.writer.finishTool(*reply, id))
        showThinking();
}

// Unless something still runs.
void AgentEvents::showThinking()
{
    const Line *reply = m_core.turn.reply();
    const auto runs = [](const Line::Step &step) { return !step.finished && !step.outcome; };
    if (reply && std::ranges::none_of(reply->steps, runs))
        showStatus(u"Thinking"_s);
}

void AgentEvents::noteSaved(const SavedFile &file)
{
    if (!m_core.turn.reply())
        return;
    ThreadInfo &chat = *m_core.turn.changeWorkingChat();
    chat.rememberEdit(SavedEdit::of(file.path, file.patch, file.content), file.path);
    m_core.project.touchFiles();
    QStringList &savedFiles = chat.lines.last().savedFiles;
    if (savedFiles.contains(file.path))
        return;
    savedFiles.append(file.path);
    m_site.previewSavedHomepage(file.path);
}

void AgentEvents::ask(const Approval &approval)
{
    if (Line *reply = approval.projectEdit ? m_core.turn.changeReply() : nullptr)
        m_core.turn.writer.addEdit(*reply, approval);
    m_routing.route(approval);
}
