#include "engine/agent/Agent.h"

#include "base/Timing.h"
#include "engine/agent/AgentConfig.h"

#include <QJsonArray>
#include <QJsonObject>

#include <algorithm>

using namespace Qt::StringLiterals;

using Object = QJsonObject;

// Each side numbers its own requests. The agent takes the same number again for the next prompt.
static constexpr qint64 initialize = 1, newConversation = 2, prompt = 3;
static constexpr qint64 newRehearsal = 4, rehearsal = 5;

// The agent takes "/api fails, why?" for a command that it doesn't know, and answers nothing. One that it knows can be
// a skill of the project, in which it runs what the text names without a question.
static QString withoutCommand(const QString &text)
{
    // The agent passes over a mark of the byte order as well.
    const auto first = std::ranges::find_if(
        text, [](QChar character) { return !character.isSpace() && character != QChar::ByteOrderMark; });
    return first != text.cend() && *first == u'/' ? u"Message: "_s + text : text;
}

static Object refusal(qint64 request, int code, const QString &reason)
{
    return {{"id", request}, {"error", Object{{"code", code}, {"message", reason}}}};
}

Agent::Agent(const QString &folder, Access access, Http &http, const AgentTimeouts &timeouts)
    : m_folder(folder)
    , m_access(access)
    , m_timeouts(timeouts)
    , m_process(folder, access, http)
    , m_requests(folder, timeouts, *this)
    , m_baselines(folder)
    , m_edits(folder, *this)
    , m_silence(m_requests, timeouts, *this)
    , m_work(*this)
{
    connect(&m_process, &AgentProcess::arrived, this, &Agent::receive);
    connect(&m_process, &AgentProcess::ended, this,
        [this] { fail(u"OpenCode stopped. Retry or choose a different folder."_s); });
    connect(&m_process, &AgentProcess::writeFailed, this, [this] { fail(u"Could not contact OpenCode."_s); });

    m_requests.isValid = [this] { return !projectValid || projectValid(); };
    connect(&m_requests, &PermissionRequests::arrived, this, [this](const Approval &approval) {
        m_silence.restart(m_process.permissions(), m_session);
        m_process.keepLibraries();
        if (approval.projectEdit)
            m_baselines.note(approval.callID, approval.title);
        emit permission(approval);
    });
    connect(&m_requests, &PermissionRequests::answered, this, [this](qint64 request, const QString &option) {
        const Object outcome =
            option.isEmpty() ? Object{{"outcome", "cancelled"}} : Object{{"outcome", "selected"}, {"optionId", option}};
        m_process.write({{"id", request}, {"result", Object{{"outcome", outcome}}}});
    });

    connect(&m_edits, &ApprovedEdits::saved, this, &Agent::saved);
    connect(&m_edits, &ApprovedEdits::confirmed, this, [this](qint64 request, bool isOnDisk) {
        m_process.write(isOnDisk ? Object{{"id", request}, {"result", Object()}}
                                 : refusal(request, -32603, u"File contents differ"_s));
    });
    connect(&m_edits, &ApprovedEdits::checked, this, &Agent::finishIfReady);
}

Agent::~Agent() = default;

// ---- Beginning and ending

void Agent::start(const AgentStart &start)
{
    m_work.restart(u"limit"_s, limitStart());
    m_work.start(begin(start));
}

Task<> Agent::begin(AgentStart start)
{
    m_relayKey = start.relayKey;
    co_await m_process.start(start);
    const Object files{{"readTextFile", false}, {"writeTextFile", false}};
    const Object abilities{{"protocolVersion", 1}, {"clientCapabilities", Object{{"fs", files}}}};
    m_process.write({{"id", initialize}, {"method", "initialize"}, {"params", abilities}});
}

Task<> Agent::limitStart()
{
    co_await delay(m_timeouts.start);
    fail(u"OpenCode took too long to start."_s);
}

void Agent::fail(const QString &sentence)
{
    if (!m_isOpen)
        return;
    if (m_edits.isChecking()) {
        if (m_failure.isEmpty())
            m_failure = sentence;
        return;
    }
    stop();
    emit failed(sentence);
}

// For a caller that goes on with the turn when we return.
Task<> Agent::failLater(QString sentence)
{
    co_await delay(std::chrono::milliseconds::zero());
    fail(sentence);
}

void Agent::stop()
{
    if (!m_isOpen)
        return;
    m_isOpen = false;
    m_work.stop();
    m_silence.stop();
    m_edits.stop();
    m_requests.forgetAll();
    m_process.end(m_access == Access::full && !m_isSending);
}

// ---- Prompts

void Agent::ask(const QString &text)
{
    if (!m_isOpen || m_isSending)
        return;
    if (m_session.isEmpty()) {
        m_firstPrompt = text;
        return;
    }
    // A decision can come after the end of the prompt that it was about.
    m_requests.forgetAll();
    m_baselines.forgetAll();
    m_edits.forgetAll();
    m_speech.begin();
    m_isSending = true;
    m_isAnswered = false;
    const QJsonArray content{Object{{"type", "text"}, {"text", withoutCommand(text)}}};
    const Object parameters{{"sessionId", m_session}, {"prompt", content}};
    m_process.write({{"id", prompt}, {"method", "session/prompt"}, {"params", parameters}});
    noteProgress();
}

void Agent::openConversation(qint64 request)
{
    const Object parameters{{"cwd", m_folder}, {"mcpServers", QJsonArray()}};
    m_process.write({{"id", request}, {"method", "session/new"}, {"params", parameters}});
}

// Much of the agent is loaded only with its first question to the model. While it waits for a prompt, it asks one in
// another conversation. The relay knows it by the key, and refuses it.
void Agent::rehearse(const QString &session)
{
    const QJsonArray content{Object{{"type", "text"}, {"text", m_relayKey}}};
    const Object parameters{{"sessionId", session}, {"prompt", content}};
    m_process.write({{"id", rehearsal}, {"method", "session/prompt"}, {"params", parameters}});
}

void Agent::finishIfReady()
{
    if (!m_isOpen || m_edits.isChecking())
        return;
    if (!m_failure.isEmpty()) {
        fail(m_failure);
        return;
    }
    if (!m_isSending || !m_isAnswered)
        return;
    m_isSending = false;
    m_silence.stop();
    m_requests.forgetAll();
    emit finished();
}

bool Agent::decide(const Approval &approval, bool yes)
{
    if (!m_isOpen)
        return false;
    if (approval.projectEdit && yes) {
        if (m_baselines.isOutdated(approval.callID)) {
            m_work.start(
                failLater(approval.title + u" changed while this edit was waiting. Continue to request it again."_s));
            return false;
        }
        m_baselines.allow(approval.callID);
        m_edits.allow(approval);
    }
    if (yes)
        m_silence.noteAllowed(approval);
    else if (m_access == Access::automatic)
        // By itself it goes on after a refusal, which is normally ours.
        m_process.write({{"method", "session/cancel"}, {"params", Object{{"sessionId", m_session}}}});
    m_requests.decide(approval, yes);
    noteProgress();
    return true;
}

void Agent::refuse(const Approval &approval)
{
    if (m_isOpen)
        m_requests.refuse(approval);
}

void Agent::noteModelActivity()
{
    noteProgress();
}

void Agent::noteProgress()
{
    if (m_isOpen && m_isSending)
        m_silence.restart(m_process.permissions(), m_session);
}

// ---- What the agent says

void Agent::receive(const QList<AgentMessage> &messages)
{
    for (const AgentMessage &message : messages) {
        // Whoever hears of one message may stop the agent before the next.
        if (!m_isOpen)
            return;
        std::visit([this](const auto &content) { take(content); }, message);
    }
    noteProgress();
}

void Agent::take(const AgentAnswer &answer)
{
    if (answer.request == rehearsal)
        return;
    if (answer.request == newRehearsal) {
        rehearse(answer.session);
    } else if (!answer.problem.isEmpty()) {
        fail(answer.problem);
    } else if (answer.request == initialize) {
        openConversation(newConversation);
    } else if (answer.request == newConversation) {
        m_work.stop(u"limit"_s);
        if (answer.session.isEmpty() || !answer.models.contains(AgentConfig::model)) {
            fail(u"DeepSeek could not be selected."_s);
            return;
        }
        m_session = answer.session;
        if (m_access != Access::full)
            m_requests.setList(&m_process.permissions(), m_session);
        if (m_firstPrompt.isEmpty())
            openConversation(newRehearsal);
        else
            ask(std::exchange(m_firstPrompt, {}));
    } else if (answer.request == prompt) {
        m_isAnswered = true;
        finishIfReady();
    }
}

void Agent::take(const ToolUpdate &update)
{
    m_silence.take(update);
    m_baselines.note(update.callID, update.input.path);
    // A command repeats itself with each piece of its output.
    const bool isNews = std::tie(update.callID, update.title, update.input) !=
                        std::tie(m_lastUpdate.callID, m_lastUpdate.title, m_lastUpdate.input);
    m_lastUpdate = update;
    if (update.isFirst)
        emit toolBegan(update.callID);
    if (!update.title.isEmpty() && update.callID.isEmpty())
        emit activity(update.title);
    else if (!update.title.isEmpty() && isNews)
        emit tool(update.callID, update.title, update.input);
    // After the step is known, because this can let its request through.
    m_requests.take(update);
    if (update.callID.isEmpty() || update.state == ToolUpdate::State::running)
        return;
    m_baselines.end(update.callID);
    if (update.state == ToolUpdate::State::failed) {
        m_edits.forget(update.callID);
        emit toolFailed(update.callID, update.problem);
        return;
    }
    m_edits.findChangeOf(update.callID);
    emit toolFinished(update.callID);
}

void Agent::take(const PermissionRequest &request)
{
    if (m_isSending && request.session == m_session)
        m_requests.take(request);
    else
        m_process.write(
            {{"id", request.approval.id}, {"result", Object{{"outcome", Object{{"outcome", "cancelled"}}}}}});
}

void Agent::take(const WriteRequest &request)
{
    const bool isExpected = m_isSending && !m_isAnswered && request.session == m_session;
    if (!isExpected || !m_edits.confirm(request))
        m_process.write(refusal(request.id, -32602, u"No matching approved edit"_s));
}

void Agent::take(const UnknownRequest &request)
{
    m_process.write(refusal(request.id, -32601, u"Unsupported"_s));
}
