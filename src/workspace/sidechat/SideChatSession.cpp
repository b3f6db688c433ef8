#include "workspace/sidechat/SideChatSession.h"

#include "base/inBackground.h"
#include "engine/backend/checkStatus.h"
#include "engine/inference/ModelService.h"
#include "engine/prompts/PromptCatalog.h"
#include "engine/relay/replyText.h"
#include "engine/sidechat/SideChatRequest.h"
#include "workspace/core/Core.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static bool isBlank(const QString &text)
{
    return QStringView(text).trimmed().isEmpty();
}

static void removeConversation(Library &library, const QUuid &id)
{
    library.conversations.removeIf([&](const Conversation &conversation) { return conversation.id == id; });
}

SideChatSession::SideChatSession(Core &core, bool standalone, QObject *parent)
    : QObject(parent)
    , m_core(core)
    , m_standalone(standalone)
{
    connect(&m_message, &Draft::textChanged, this, &SideChatSession::draftChanged);
    if (standalone) {
        connect(&m_message, &Draft::textChanged, &core.library, &LibraryState::saveLater);
        core.library.addWhenSaving([this](Library &copy) { storeDraft(copy); });
    }
    connect(&core.pause, &ProviderPause::changed, this, &SideChatSession::failureChanged);
    // The library can open late, when the user has begun to write.
    connect(&core.library, &LibraryState::opened, this, [this] {
        if (m_standalone && !isPending() && draft() != m_core.library.content().conversationDrafts.value(draftID()))
            restoreDraft();
    });
}

bool SideChatSession::hasDraft() const
{
    return !isBlank(draft());
}

// A new conversation gets another id with the next start.
QUuid SideChatSession::draftID() const
{
    return cacheID() == m_blankID ? QUuid() : cacheID();
}

void SideChatSession::keepDraft()
{
    if (!m_standalone)
        return;
    m_message.keepSelection({cacheID()});
    storeDraft(m_core.library.changeOutsideChats());
}

void SideChatSession::storeDraft(Library &library) const
{
    library.conversationDrafts.remove(draftID());
    if (const QString text = unsentText(); !isBlank(text))
        library.conversationDrafts[draftID()] = text;
}

void SideChatSession::restoreDraft()
{
    m_message.restore({cacheID()}, m_core.library.content().conversationDrafts.value(draftID()));
}

QString SideChatSession::failure() const
{
    return rewordedFailure(m_failure, true, m_core.pause.isActive());
}

void SideChatSession::setFailure(const QString &sentence)
{
    m_failure = sentence;
    m_core.window.say(sentence);
}

void SideChatSession::select(ChatModel model, bool adultConfirmed)
{
    if (!m_standalone || isPending() || (model == ChatModel::uncensored && !adultConfirmed))
        return;
    m_model = model;
    emit modelChanged();
    setFailure({});
}

void SideChatSession::selectEffort(Effort effort)
{
    if (!m_standalone || isPending() || !detailsOf(m_model).efforts.contains(effort))
        return;
    m_efforts[m_model] = effort;
    emit modelChanged();
}

void SideChatSession::send()
{
    if (isPending() || !hasDraft())
        return;
    if (m_model == ChatModel::privateAI && m_core.pause.isActive())
        return setFailure(busyProvider);
    m_conversation.lines.append({.user = true, .text = draft().trimmed()});
    setDraft({});
    setFailure({});
    m_pending = true;
    emit linesChanged();
    if (m_standalone)
        m_core.library.saveSoon();
    m_work.start(ask());
}

void SideChatSession::stop()
{
    if (!isPending())
        return;
    m_work.stop();
    takeQuestionBack();
    finishRequest();
}

Task<> SideChatSession::ask()
{
    const SideChatRequest request{
        .lines = lines(),
        .prompts = m_core.services.prompts.promptsFor(cacheID()),
        .model = m_model,
        .effort = m_standalone ? effort() : m_core.composer.effort(),
        .standalone = m_standalone,
    };
    std::optional<QString> reply;
    try {
        reply = co_await answer(request);
    } catch (const Problem &problem) {
        hear(problem);
    }
    if (reply)
        keepReply(*reply);
    else
        takeQuestionBack();
    finishRequest();
}

/// `std::nullopt` when the user has signed in or out meanwhile: the reply belongs to another account.
Task<std::optional<QString>> SideChatSession::answer(SideChatRequest request)
{
    ModelQuestion question = co_await inBackground(&SideChatRequest::question, request);
    const Account asking = co_await m_core.account.signedUp();
    ModelRequest upstream{
        .token = asking.token, .chat = cacheID(), .tier = question.tier, .body = std::move(question.body)};
    ModelReply reply;
    std::optional<Problem> failure;
    try {
        reply = co_await m_core.services.models.send(std::move(upstream));
    } catch (const Problem &problem) {
        failure = problem;
    }

    const std::optional<Account> &account = m_core.library.content().account;
    if (!account || account->token != asking.token)
        co_return std::nullopt;
    if (failure)
        throw *failure;
    m_core.pause.recordResponse(reply.status, reply.retryAfter);
    m_core.library.saveLater();
    checkStatus(reply.status, reply.retryAfter.has_value(), detailsOf(request.model).tier(request.effort));
    const SideChatRequest::Reply said = co_await inBackground(&SideChatRequest::reply, reply.body, request.model);
    if (said.isCutOff)
        setFailure(cutOffReply);
    co_return said.text;
}

void SideChatSession::keepReply(const QString &text)
{
    m_conversation.lines.append({.text = text});
    m_core.window.say(u"Reply finished"_s);
    if (!m_standalone)
        return;
    Library &library = m_core.library.changeOutsideChats();
    library.conversationDrafts.remove(draftID());
    if (m_blankID == cacheID())
        m_blankID = QUuid::createUuid();
    removeConversation(library, cacheID());
    library.conversations.prepend(m_conversation);
    save();
}

// The question that is out belongs to it until it has its reply.
QString SideChatSession::unsentText() const
{
    if (isEmpty() || !lines().last().user)
        return draft();
    const QString question = lines().last().text;
    return hasDraft() ? question + u"\n\n"_s + draft() : question;
}

void SideChatSession::takeQuestionBack()
{
    const QString text = unsentText();
    m_conversation.lines.removeLast();
    setDraft(text);
}

void SideChatSession::finishRequest()
{
    m_pending = false;
    emit linesChanged();
    m_core.account.refreshUsage();
}

// Chat mode doesn't show the window's error, in which the library says why.
void SideChatSession::save()
{
    if (!m_core.library.save())
        setFailure(u"Couldn’t save this chat on this computer."_s);
}

void SideChatSession::open(const QUuid &id)
{
    if (isPending())
        return;
    keepDraft();

    const QList<Conversation> &saved = m_core.library.content().conversations;
    const auto found = std::ranges::find(saved, id, &Conversation::id);
    m_conversation = found == saved.end() || found->lines.isEmpty() ? Conversation{m_blankID} : *found;
    restoreDraft();
    setFailure({});
    emit opened();
    emit linesChanged();
    requestFocus();
}

void SideChatSession::deleteConversation(QUuid id)
{
    if (isPending())
        return;
    if (id == cacheID())
        open({});
    Library &library = m_core.library.changeOutsideChats();
    library.conversationDrafts.remove(id);
    removeConversation(library, id);
    save();
}
