#include "workspace/core/TurnEnding.h"

#include "engine/relay/Relay.h"
#include "engine/relay/replyText.h"
#include "engine/turn/TurnFailure.h"
#include "workspace/core/Composer.h"
#include "workspace/core/ComputerUse.h"
#include "workspace/core/Turn.h"
#include "workspace/core/WindowState.h"

using namespace Qt::StringLiterals;

TurnEnding::TurnEnding(WindowState &window, ComputerUse &computer, Turn &turn, Composer &composer)
    : m_window(window)
    , m_computer(computer)
    , m_turn(turn)
    , m_composer(composer)
{
}

void TurnEnding::finish()
{
    m_computer.revoke();
    const Line *reply = m_turn.reply();
    const QString text = reply ? m_turn.writer.newText(*reply) : QString();
    // A turn that ended with a refusal may have nothing to say.
    const bool isAnswered = reply && (!text.trimmed().isEmpty() || !reply->deniedKind.isEmpty());
    if (reply && (isAnswered || !reply->actions.isEmpty()))
        emit answered(m_turn.workingID());
    if (m_turn.activeRelay() && m_turn.activeRelay()->isLastAnswerCutOff())
        fail(cutOffReply);
    else if (isAnswered)
        complete(text);
    else
        fail(u"DeepSeek returned no response."_s);
}

void TurnEnding::complete(const QString &text)
{
    if (m_turn.inBackground()) {
        m_window.notify(u"Completed · "_s + m_turn.workingChat()->title());
        m_turn.stop();
    } else {
        const bool wasScheduled = m_turn.scheduledRun();
        m_turn.finish();
        m_window.say(u"Reply finished"_s);
        emit replied(text, wasScheduled);
    }
    emit ended();
}

void TurnEnding::fail(const QString &sentence)
{
    ThreadInfo *chat = m_turn.workingID().isNull() ? nullptr : m_turn.changeWorkingChat();
    if (chat && !chat->lines.isEmpty())
        noteInChat(*chat, sentence);
    else
        m_window.setError(sentence);
    m_turn.stop();
    emit ended();
}

void TurnEnding::noteInChat(ThreadInfo &chat, const QString &sentence)
{
    if (const std::optional<Line> request = noteFailure(chat, sentence))
        giveBack(*request, chat);
    if (m_turn.inBackground())
        return m_window.warn(u"Request failed · "_s + chat.title());
    m_composer.keepDraft();
    m_window.say(sentence);
}

void TurnEnding::giveBack(const Line &request, ThreadInfo &chat)
{
    if (m_turn.inBackground()) {
        if (chat.pendingDraft.isEmpty() && chat.pendingSources.isEmpty()) {
            chat.pendingDraft = request.text;
            chat.pendingSources = request.sources;
        }
    } else if (m_composer.draft().isEmpty() && m_composer.attachments().isEmpty()) {
        m_composer.setDraft(request.text);
        m_composer.setAttachments(request.sources);
        m_composer.requestFocus();
    }
}
