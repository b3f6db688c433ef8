#include "workspace/turn/AgentEvents.h"

#include "engine/agent/Agent.h"
#include "engine/library/ThreadInfo.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"
#include "workspace/turn/TurnPreview.h"

#include <algorithm>

using namespace Qt::StringLiterals;

AgentEvents::AgentEvents(CurrentProject &project, Turn &turn, RightPane &pane, TurnEnding &ending,
    ApprovalRouting &approvals, TurnPreview &preview)
    : m_project(project)
    , m_turn(turn)
    , m_pane(pane)
    , m_ending(ending)
    , m_approvals(approvals)
    , m_preview(preview)
{
}

void AgentEvents::follow(Agent &agent)
{
    connect(&agent, &Agent::text, this, &AgentEvents::addText);
    connect(&agent, &Agent::activity, this, &AgentEvents::beginActivity);
    connect(&agent, &Agent::tool, this, &AgentEvents::beginTool);
    connect(&agent, &Agent::toolFailed, this, &AgentEvents::failTool);
    connect(&agent, &Agent::toolFinished, this, &AgentEvents::finishTool);
    connect(&agent, &Agent::saved, this, &AgentEvents::noteSaved);
    connect(&agent, &Agent::permission, this, &AgentEvents::ask);
    connect(&agent, &Agent::failed, &m_ending, &TurnEnding::fail);
    connect(&agent, &Agent::finished, &m_preview, &TurnPreview::finish);
}

void AgentEvents::addText(const QString &piece)
{
    Line *reply = piece.isEmpty() ? nullptr : m_turn.changeReply();
    if (!reply)
        return;
    m_turn.setStatus(u"Writing response"_s);
    m_turn.writer.addText(*reply, piece);
}

void AgentEvents::beginActivity(const QString &text)
{
    const QString title = m_turn.writer.shortTitle(text);
    if (title.isEmpty())
        return;
    if (Line *reply = m_turn.changeReply())
        m_turn.writer.addActivity(*reply, title);
    showActivity(title);
}

void AgentEvents::beginTool(const QString &id, const QString &text, const ToolInput &input)
{
    const QString title = m_turn.writer.shortTitle(text);
    if (title.isEmpty())
        return;
    if (Line *reply = m_turn.changeReply())
        m_turn.writer.addTool(*reply, id, title, input);
    showActivity(title);
}

void AgentEvents::showActivity(const QString &title)
{
    m_turn.setStatus(title);
    m_turn.record(title);
    m_project.touchFiles();
}

void AgentEvents::failTool(const QString &id)
{
    m_turn.markTool(id, Line::Step::Outcome::failed);
    m_approvals.forget(id);
}

void AgentEvents::finishTool(const QString &id)
{
    m_approvals.forget(id);
    Line *reply = m_turn.changeReply();
    if (!reply || !m_turn.writer.finishTool(*reply, id))
        return;
    const auto runs = [](const Line::Step &step) { return !step.finished && !step.outcome; };
    if (std::ranges::none_of(reply->steps, runs))
        m_turn.setStatus(u"Thinking"_s);
}

void AgentEvents::noteSaved(const SavedFile &file)
{
    if (!m_turn.reply())
        return;
    ThreadInfo &chat = *m_turn.changeWorkingChat();
    chat.rememberEdit(SavedEdit::of(file.path, file.patch, file.content), file.path);
    m_project.touchFiles();
    QStringList &savedFiles = chat.lines.last().savedFiles;
    if (savedFiles.contains(file.path))
        return;
    savedFiles.append(file.path);
    m_pane.previewSavedHomepage(file.path);
}

void AgentEvents::ask(const Approval &approval)
{
    if (Line *reply = approval.projectEdit ? m_turn.changeReply() : nullptr)
        m_turn.writer.addEdit(*reply, approval);
    m_approvals.route(approval);
}
