#include "workspace/core/Turn.h"

#include "engine/agent/Agent.h"
#include "engine/relay/Relay.h"
#include "engine/turn/TurnFailure.h"
#include "platform/Paths.h"
#include "workspace/core/ApprovalState.h"
#include "workspace/core/ComputerUse.h"
#include "workspace/core/CurrentProject.h"
#include "workspace/core/LibraryState.h"

using namespace Qt::StringLiterals;

Turn::Turn(LibraryState &library, CurrentProject &project, ApprovalState &approvals, ComputerUse &computer)
    : m_library(library)
    , m_project(project)
    , m_approvals(approvals)
    , m_computer(computer)
{
    // The file is read again only when the program has ended, and the turn with it.
    library.addWhenSaving([this](Library &copy) { noteEndOfProgram(copy); });
    connect(this, &Turn::statusChanged, this, &Turn::inBackgroundChanged);
    connect(&library, &LibraryState::changed, this, &Turn::inBackgroundChanged);
}

Turn::~Turn()
{
    setAgent(nullptr, nullptr);
}

const ThreadInfo *Turn::workingChat() const
{
    return workingID().isNull() ? m_library.currentChat() : m_library.chat(workingID());
}

ThreadInfo *Turn::changeWorkingChat()
{
    m_library.saveLater();
    return m_library.changeChat(workingID().isNull() ? m_library.content().current : workingID());
}

const Line *Turn::reply() const
{
    const ThreadInfo *chat = workingChat();
    return chat && !chat->lines.isEmpty() && !chat->lines.last().user ? &chat->lines.last() : nullptr;
}

Line *Turn::changeReply()
{
    return reply() ? &changeWorkingChat()->lines.last() : nullptr;
}

bool Turn::inBackground() const
{
    const ThreadInfo *current = m_library.currentChat();
    return isRunning() && workingID() != (current ? current->id : QUuid());
}

void Turn::begin(const QUuid &chat, const QString &status)
{
    m_run = QUuid::createUuid();
    m_workingID = chat;
    m_started = Date::now();
    m_isRefused = false;
    writer = ReplyWriter(m_run, Paths::canonical(workingChat()->folder.toLocalFile()), reply() ? *reply() : Line());
    m_status = status;
    m_library.saveSoon();
}

void Turn::setAgent(Agent *agent, Relay *relay)
{
    // Either may be telling something right now, so both go with deleteLater(). They tell nothing more.
    if (m_agent) {
        m_agent->disconnect();
        m_agent->stop();
        m_agent->deleteLater();
    }
    if (m_relay) {
        m_relay->disconnect();
        m_relay->stop();
        m_relay->deleteLater();
    }
    m_agent = agent;
    m_relay = relay;
    if (agent)
        agent->setParent(this);
    if (relay)
        relay->setParent(this);
}

void Turn::record(const QString &action)
{
    if (Line *reply = changeReply())
        addAction(*reply, action);
}

void Turn::markTool(const QString &callID, Line::Step::Outcome outcome)
{
    if (Line *reply = callID.isEmpty() ? nullptr : changeReply())
        reply->markTool(writer.stepID(callID), outcome);
}

void Turn::finish()
{
    // What the agent has left running gets nothing more from us.
    if (m_relay)
        m_relay->pause();
    withdrawRequests();
    becomeIdle();
}

// A tool call that had no time to end must not read as done. False when there is none.
static bool markCutOff(Line &reply, const QString &turn)
{
    bool isAny = false;
    for (Line::Step &step : reply.steps) {
        if (step.id.startsWith(turn) && !step.finished && !step.outcome) {
            step.outcome = Line::Step::Outcome::stopped;
            isAny = true;
        }
    }
    return isAny;
}

void Turn::noteEndOfProgram(Library &library) const
{
    if (!isRunning())
        return;
    const auto chat = std::ranges::find(library.threads, workingID(), &ThreadInfo::id);
    if (chat == library.threads.end() || chat->lines.isEmpty())
        return;
    markCutOff(chat->lines.last(), writer.stepID({}));
    noteFailure(*chat, u"Brindlark ended before this was finished."_s);
}

void Turn::stop()
{
    m_computer.revoke();
    withdrawRequests();
    if (Line *last = isRunning() ? changeReply() : nullptr)
        markCutOff(*last, writer.stepID({}));
    m_run = QUuid::createUuid();
    setAgent(nullptr, nullptr);
    removeEmptyReply();
    becomeIdle();
    emit stopped();
}

void Turn::interrupt()
{
    Line *last = isRunning() ? changeReply() : nullptr;
    if (last && !markCutOff(*last, writer.stepID({}))) {
        writer.addActivity(*last, status());
        last->steps.last().outcome = Line::Step::Outcome::stopped;
        addAction(*last, u"Stopped"_s);
    }
    stop();
}

void Turn::endWithProgram()
{
    noteEndOfProgram(m_library.change());
    stop();
}

// Nobody waits for an answer any more. One that came all the same would seem to set the turn going again.
void Turn::withdrawRequests()
{
    for (const Approval &approval : m_approvals.pending())
        markTool(approval.callID, Line::Step::Outcome::stopped);
    m_approvals.setPending({});
}

void Turn::becomeIdle()
{
    if (isRunning())
        m_library.saveSoon();
    m_workingID = QUuid();
    m_scheduledRun = false;
    m_runProject.reset();
    m_status = QString();
    m_project.touchFiles();
}

void Turn::removeEmptyReply()
{
    const Line *last = reply();
    if (last && last->text.isEmpty() && last->failure.isEmpty() && last->actions.isEmpty() &&
        last->savedFiles.isEmpty())
        changeWorkingChat()->lines.removeLast();
}
