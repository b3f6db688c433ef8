#include "workspace/sending/Requests.h"

#include "engine/turn/TurnContext.h"
#include "platform/lookBriefly.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/sending/TurnLaunch.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/tabs/RightPane.h"

#include <algorithm>

using namespace Qt::StringLiterals;

Requests::Requests(Core &core, RightPane &pane, Chats &chats, Shipping &shipping, TurnLaunch &launch)
    : m_core(core)
    , m_pane(pane)
    , m_chats(chats)
    , m_shipping(shipping)
    , m_launch(launch)
    , m_work(core.window)
{
}

// The last request of the chat on the screen, if it has failed.
static const Line *failedRequest(const ThreadInfo *chat)
{
    const Line *last = chat && !chat->lines.isEmpty() ? &chat->lines.last() : nullptr;
    return last && last->user && !last->failure.isEmpty() && !last->previousProject ? last : nullptr;
}

static bool areSame(const QList<Source> &sources, const QList<Source> &others)
{
    return std::ranges::equal(sources, others, {}, &Source::id, &Source::id);
}

void Requests::submit(const Submission &submission)
{
    if (canBegin(submission))
        m_work.restart(u"request"_s, openAndSubmit(submission));
}

bool Requests::canBegin(const Submission &submission) const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const Line *failed = failedRequest(chat);
    const bool hasGone = (!submission.retried.isNull() && (!failed || failed->id != submission.retried)) ||
                         (!submission.resumed.isNull() &&
                             (!chat || chat->lines.isEmpty() || chat->lines.last().id != submission.resumed));
    if (hasGone)
        return false;
    if (m_core.turn.isRunning()) {
        m_core.window.warn(
            m_core.turn.inBackground() ? u"Another chat is running"_s : u"Finish or stop the current request first"_s);
        return false;
    }
    if (submission.suggestion.isEmpty() && m_core.composer.preparingSources()) {
        m_core.window.notify(u"Reading attachments…"_s);
        return false;
    }
    return !textOf(submission).isEmpty() && !m_core.account.authenticating();
}

QString Requests::textOf(const Submission &submission) const
{
    if (!submission.suggestion.isEmpty())
        return submission.suggestion.trimmed();
    const Line *failed = failedRequest(m_core.library.currentChat());
    return (submission.retried.isNull() ? m_core.composer.draft() : QString(failed->text)).trimmed();
}

Task<> Requests::openAndSubmit(Submission submission)
{
    if (!m_core.library.isOpen()) {
        const bool isOpen = co_await m_core.library.load();
        // The user could go on while the library was opened.
        if (!isOpen || !canBegin(submission))
            co_return;
    }
    if (isProjectReady())
        write(submission);
}

void Requests::write(const Submission &submission)
{
    if (!m_core.library.currentChat())
        m_chats.beginChat();
    const ThreadInfo before = *m_core.library.currentChat();
    const Message message = messageOf(submission);
    const QString prompt = promptOf(submission, message);
    if (!staysInComposer(submission, message)) {
        m_core.composer.setDraft({});
        m_core.composer.setAttachments({});
    }
    m_core.composer.keepDraft();
    if (submission.resumed.isNull()) {
        addRequest(message);
    } else {
        Line &reply = m_core.library.changeChat(before.id)->lines.last();
        reply.failure.clear();
        reply.buildIssue.reset();
        reply.deniedKind.clear();
    }
    m_core.window.setError({});

    std::optional<ProjectPermission> project = m_core.project.permission();
    if (project && m_core.approvals.access() == Access::ask)
        project->automatic = false;
    m_core.turn.setRunProject(project);
    const bool isTypedAlone = submission.suggestion.isEmpty() && message.sources.isEmpty();
    if (const auto shipping = isTypedAlone ? ShipRequest::direct(message.text) : std::nullopt)
        m_shipping.runDirect(*shipping, before);
    else
        m_launch.launch({.chat = before,
            .prompt = prompt,
            .model = m_core.composer.codeModel(),
            .effort = m_core.composer.effort(),
            .fullAccess = m_core.approvals.access() == Access::full});
}

bool Requests::isProjectReady()
{
    const QString path = m_core.project.path();
    if (path.isEmpty()) {
        m_core.window.setCreatingProject(true);
        return false;
    }
    if (!m_core.guard.verifyCurrentProject())
        return false;
    if (!isReadable(path)) {
        m_core.guard.disconnectProject();
        return false;
    }
    m_core.project.rememberFolder(path);
    return true;
}

Requests::Message Requests::messageOf(const Submission &submission) const
{
    if (!submission.retried.isNull()) {
        const Line *failed = failedRequest(m_core.library.currentChat());
        return {textOf(submission), failed->sources, failed->localReference};
    }
    const bool isSuggested = !submission.suggestion.isEmpty();
    const QList<Source> sources = isSuggested ? QList<Source>() : m_core.composer.attachments();
    const auto shown = m_pane.isShown() && !isSuggested ? m_pane.shownFile() : std::nullopt;
    return {textOf(submission), sources, TurnContext::localReference(m_core.project.path(), shown, sources)};
}

QString Requests::promptOf(const Submission &submission, const Message &message) const
{
    QList<Source> sources = message.sources;
    std::optional<Line::LocalReference> reference = message.reference;
    if (!submission.resumed.isNull()) {
        // The reply goes on with what its request was about.
        const QList<Line> &lines = m_core.library.currentChat()->lines;
        const auto request = std::find_if(lines.crbegin(), lines.crend(),
            [](const Line &line) { return line.user && line.failure.isEmpty() && !line.previousProject; });
        if (request != lines.crend()) {
            sources = request->sources;
            reference = request->localReference;
        }
    }
    const QString prompt = TurnContext::notes(m_core.project.path(), reference, sources) +
                           TurnContext::withSources(message.text, message.sources);
    return submission.isSteering ? TurnContext::steering(prompt) : prompt;
}

// What the user has begun to write beside a request that is sent again.
bool Requests::staysInComposer(const Submission &submission, const Message &message) const
{
    const bool isOther =
        m_core.composer.draft() != message.text || !areSame(m_core.composer.attachments(), message.sources);
    return !submission.suggestion.isEmpty() || (!submission.retried.isNull() && isOther);
}

void Requests::addRequest(const Message &message)
{
    ThreadInfo &chat = *m_core.library.changeChat(m_core.library.content().current);
    const Line *failed = failedRequest(&chat);
    if (failed && failed->text == message.text && failed->localReference == message.reference &&
        areSame(failed->sources, message.sources)) {
        chat.lines.last().failure.clear();
        chat.lines.last().modelRequests.reset();
    } else {
        chat.lines.append(
            {.user = true, .text = message.text, .sources = message.sources, .localReference = message.reference});
    }
    chat.lines.append(Line());
}
