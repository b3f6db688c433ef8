#include "workspace/sending/Sending.h"

#include "base/Signal.h"
#include "engine/backend/checkStatus.h"
#include "engine/shipping/ShipRequest.h"
#include "platform/folderAnswers.h"
#include "platform/Mounts.h"
#include "workspace/core/Core.h"
#include "workspace/projects/FolderChoice.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

Sending::Sending(Core &core, TurnTools &tools, ApprovalRouting &routing, RightPane &pane, SitePreview &site,
    Chats &chats, FolderChoice &choice, WindowSharing &sharing, Shipping &shipping)
    : m_core(core)
    , m_chats(chats)
    , m_choice(choice)
    , m_shipping(shipping)
    , m_preview(core, routing)
    , m_events(core, site, routing, m_preview)
    , m_launch(core, routing, m_events, tools, sharing, shipping)
    , m_headStart(core, chats, m_launch)
    , m_requests(core, pane, chats, shipping, m_launch)
    , m_work(core.window)
{
    connect(&core.turn, &Turn::statusChanged, this, &Sending::canSteerChanged);
    connect(&core.library, &LibraryState::changed, this, &Sending::canSteerChanged);
    watchComposerAction();
    watchResuming();
}

bool Sending::canSteer() const
{
    return m_core.turn.isRunning() && !m_core.turn.inBackground() && !m_core.turn.scheduledRun() && m_core.turn.reply();
}

// The user is signing in or choosing a folder.
bool Sending::isOccupied() const
{
    return m_core.account.authenticating() || m_core.project.picking();
}

bool Sending::hasDraft() const
{
    return !m_core.composer.draft().trimmed().isEmpty();
}

void Sending::send()
{
    const bool needsNoModel = m_core.composer.attachments().isEmpty() && ShipRequest::direct(m_core.composer.draft());
    if (isModelPaused() && !needsNoModel)
        m_core.window.warn(busyProvider);
    else if (m_core.composer.preparingSources())
        sendWhenRead();
    else if (canSteer())
        steer();
    else if (m_core.turn.isRunning() || hasDraft())
        submitInProject({});
}

void Sending::retry(const QUuid &request)
{
    if (isModelPaused())
        m_core.window.warn(busyProvider);
    else
        submitInProject({.retried = request});
}

// The pause concerns one model; the other one is somewhere else.
bool Sending::isModelPaused() const
{
    return m_core.pause.isActive() && m_core.composer.codeModel() == ChatModel::privateAI;
}

void Sending::sendWhenRead()
{
    const bool canGo = !isOccupied() && !m_core.turn.inBackground() && (!m_core.turn.isRunning() || canSteer());
    if (m_core.composer.sendsAfterImport() || !canGo || !hasDraft())
        return;
    m_core.composer.sendAfterImport([this, context = m_core.project.context(), run = m_core.turn.run()] {
        if (context == m_core.project.context() && run == m_core.turn.run() && !isOccupied() &&
            !m_core.turn.inBackground())
            send();
    });
}

void Sending::steer()
{
    if (!hasDraft() || isOccupied())
        return;
    if (!m_core.approvals.pending().isEmpty())
        m_core.turn.changeReply()->redirected = true;
    for (const Approval &approval : m_core.approvals.pending())
        m_core.turn.markTool(approval.callID, Line::Step::Outcome::redirected);
    m_core.approvals.setPending({});
    m_core.composer.keepDraft();
    // A typed request has no agent that could be steered. Its reply tells that nothing was done.
    const bool hasAgent = !m_shipping.isTurn();
    if (hasAgent)
        m_core.turn.stop();
    else
        m_core.turn.interrupt();
    submitInProject({.isSteering = hasAgent});
}

void Sending::submitInProject(const Submission &submission)
{
    if (m_core.turn.isRunning() || m_core.account.authenticating())
        m_requests.submit(submission);
    else
        m_work.restart(u"check"_s, submitAfterCheck(submission));
}

// Until a network has told whether this still is the project, the message waits.
Task<> Sending::submitAfterCheck(Submission submission)
{
    const DraftID context = m_core.project.context();
    const bool hasAnswered = co_await folderAnswers(m_core.project.path());
    while (m_core.project.isBeingChecked())
        co_await Signal(&m_core.project, &CurrentProject::accessChanged);
    if (context != m_core.project.context())
        co_return;
    // A scheduled task may have begun meanwhile. It goes on, and the request is refused.
    if (m_core.turn.isRunning() ||
        (hasAnswered && m_core.guard.resolveSavedProject() && m_core.guard.verifyCurrentProject())) {
        m_requests.submit(submission);
        co_return;
    }
    if (!hasAnswered)
        m_core.guard.disconnectProject();
    m_choice.reconnect([this, submission, draft = m_core.composer.draft()] {
        if (draft == m_core.composer.draft())
            m_requests.submit(submission);
    });
}

bool Sending::canResume() const
{
    return !m_core.turn.isRunning() && !m_core.account.authenticating() && !m_core.composer.preparingSources() &&
           !isModelPaused();
}

void Sending::watchResuming()
{
    connect(&m_core.pause, &ProviderPause::changed, this, &Sending::isModelPausedChanged);
    connect(&m_core.composer, &Composer::modelChanged, this, &Sending::isModelPausedChanged);
    connect(this, &Sending::isModelPausedChanged, this, &Sending::canResumeChanged);
    connect(&m_core.turn, &Turn::statusChanged, this, &Sending::canResumeChanged);
    connect(&m_core.account, &AccountState::authenticatingChanged, this, &Sending::canResumeChanged);
    connect(&m_core.composer, &Composer::attachmentsChanged, this, &Sending::canResumeChanged);
    connect(&m_core.composer, &Composer::pendingImportsChanged, this, &Sending::canResumeChanged);
}

QString Sending::displayReason(const QString &failure, bool isLatest, bool isPaused)
{
    return rewordedFailure(failure, isLatest, isPaused);
}

void Sending::resumeInterrupted(const QUuid &id)
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const Line *reply = chat && !chat->lines.isEmpty() ? &chat->lines.last() : nullptr;
    const bool isInterrupted =
        reply && reply->id == id && !reply->user && !reply->previousProject && !reply->failure.isEmpty();
    if (!isInterrupted || m_core.turn.isRunning())
        return;
    if (isModelPaused()) {
        m_core.window.warn(busyProvider);
        return;
    }
    const QString request =
        reply->buildIssue
            ? u"Fix the React preview. "_s + reply->buildIssue->message() +
                  u". Check the current source, correct the build failure and rebuild with brindlark-preview. Preserve "
                  "manual changes."_s
            : u"Continue the interrupted task. Check the current files first and finish only the remaining work."_s;
    submitInProject({.suggestion = request, .resumed = id});
}

bool Sending::redirect(const QUuid &token, const QString &feedback)
{
    const QList<Approval> &pending = m_core.approvals.pending();
    const bool isPossible = !feedback.trimmed().isEmpty() && m_core.turn.isRunning() && !m_core.turn.inBackground() &&
                            !m_core.account.authenticating() && !pending.isEmpty() && pending.first().token == token &&
                            m_core.turn.reply() &&
                            (Mounts::canHang(m_core.project.path()) || QFileInfo::exists(m_core.project.path()));
    if (!isPossible)
        return false;
    m_core.turn.record(u"Denied · "_s + pending.first().title);
    m_core.turn.changeReply()->redirected = true;
    m_core.turn.markTool(pending.first().callID, Line::Step::Outcome::redirected);
    m_core.approvals.setPending(pending.sliced(1));
    m_core.composer.keepDraft();
    m_core.turn.stop();
    submitInProject({.suggestion = feedback});
    return true;
}
