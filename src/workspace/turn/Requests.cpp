#include "workspace/turn/Requests.h"

#include "engine/turn/TurnContext.h"
#include "workspace/account/AccountState.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnLaunch.h"
#include "workspace/window/WindowState.h"

#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

Requests::Requests(LibraryState &library, WindowState &window, AccountState &account, Approvals &approvals,
    CurrentProject &project, Turn &turn, Composer &composer, RightPane &pane, Chats &chats, ProjectGuard &guard,
    Shipping &shipping, TurnLaunch &launch)
    : m_library(library)
    , m_window(window)
    , m_account(account)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_composer(composer)
    , m_pane(pane)
    , m_chats(chats)
    , m_guard(guard)
    , m_shipping(shipping)
    , m_launch(launch)
    , m_work(window)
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
    const ThreadInfo *chat = m_library.currentChat();
    const Line *failed = failedRequest(chat);
    const bool hasGone = (!submission.retried.isNull() && (!failed || failed->id != submission.retried)) ||
                         (!submission.resumed.isNull() &&
                             (!chat || chat->lines.isEmpty() || chat->lines.last().id != submission.resumed));
    if (hasGone)
        return false;
    if (m_turn.isRunning()) {
        m_window.notify(
            m_turn.inBackground() ? u"Another chat is running"_s : u"Finish or stop the current request first"_s);
        return false;
    }
    if (submission.suggestion.isEmpty() && !m_composer.pendingImports.isEmpty()) {
        m_window.notify(u"Reading attachments…"_s);
        return false;
    }
    return !textOf(submission).isEmpty() && !m_account.authenticating;
}

QString Requests::textOf(const Submission &submission) const
{
    if (!submission.suggestion.isEmpty())
        return submission.suggestion.trimmed();
    const Line *failed = failedRequest(m_library.currentChat());
    return (submission.retried.isNull() ? m_composer.draft() : QString(failed->text)).trimmed();
}

Task<> Requests::openAndSubmit(Submission submission)
{
    if (!m_library.isOpen()) {
        const bool isOpen = co_await m_library.load();
        // The user could go on while the library was opened.
        if (!isOpen || !canBegin(submission))
            co_return;
    }
    if (isProjectReady())
        write(submission);
}

void Requests::write(const Submission &submission)
{
    if (!m_library.currentChat())
        m_chats.beginChat();
    const ThreadInfo before = *m_library.currentChat();
    const Message message = messageOf(submission);
    const QString prompt = promptOf(submission, message);
    if (!staysInComposer(submission, message)) {
        m_composer.setDraft({});
        m_composer.setAttachments({});
    }
    m_composer.keepDraft();
    if (submission.resumed.isNull()) {
        addRequest(message);
    } else {
        Line &reply = m_library.changeChat(before.id)->lines.last();
        reply.failure.clear();
        reply.buildIssue.reset();
        reply.deniedKind.clear();
    }
    m_window.setError({});

    m_turn.runProject = m_project.permission();
    if (m_turn.runProject && m_approvals.access() == Access::ask)
        m_turn.runProject->automatic = false;
    if (submission.suggestion.isEmpty() && message.sources.isEmpty() && m_shipping.isRequest(message.text))
        m_shipping.runDirect(message.text, before);
    else
        m_launch.launch({.chat = before,
            .prompt = prompt,
            .model = m_composer.codeModel(),
            .effort = m_composer.effort(),
            .fullAccess = m_approvals.access() == Access::full});
}

bool Requests::isProjectReady()
{
    const QString path = m_project.path();
    if (path.isEmpty()) {
        emit m_project.wanted();
        return false;
    }
    if (!m_guard.verifyCurrentProject())
        return false;
    if (!QFileInfo(path).isReadable()) {
        m_chats.disconnectProject();
        return false;
    }
    m_project.rememberFolder(path);
    return true;
}

Requests::Message Requests::messageOf(const Submission &submission) const
{
    if (!submission.retried.isNull()) {
        const Line *failed = failedRequest(m_library.currentChat());
        return {textOf(submission), failed->sources, failed->localReference};
    }
    const bool isSuggested = !submission.suggestion.isEmpty();
    const QList<Source> sources = isSuggested ? QList<Source>() : m_composer.attachments();
    const auto shown = m_pane.browser() && !isSuggested ? m_pane.shownFile() : std::nullopt;
    return {textOf(submission), sources, TurnContext::localReference(m_project.path(), shown, sources)};
}

QString Requests::promptOf(const Submission &submission, const Message &message) const
{
    QList<Source> sources = message.sources;
    std::optional<Line::LocalReference> reference = message.reference;
    if (!submission.resumed.isNull()) {
        // The reply goes on with what its request was about.
        const QList<Line> &lines = m_library.currentChat()->lines;
        const auto request = std::find_if(lines.crbegin(), lines.crend(),
            [](const Line &line) { return line.user && line.failure.isEmpty() && !line.previousProject; });
        if (request != lines.crend()) {
            sources = request->sources;
            reference = request->localReference;
        }
    }
    const QString prompt = TurnContext::notes(m_project.path(), reference, sources) +
                           TurnContext::withSources(message.text, message.sources);
    return submission.isSteering ? TurnContext::steering(prompt) : prompt;
}

// What the user has begun to write beside a request that is sent again.
bool Requests::staysInComposer(const Submission &submission, const Message &message) const
{
    const bool isOther = m_composer.draft() != message.text || !areSame(m_composer.attachments(), message.sources);
    return !submission.suggestion.isEmpty() || (!submission.retried.isNull() && isOther);
}

void Requests::addRequest(const Message &message)
{
    ThreadInfo &chat = *m_library.changeChat(m_library.content().current);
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
