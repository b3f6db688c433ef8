#include "workspace/turn/Sending.h"

#include "base/Signal.h"
#include "workspace/account/AccountState.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/turn/ProviderPause.h"
#include "workspace/turn/Requests.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static const QString busyProvider = u"DeepSeek is busy. Try again shortly."_s;

Sending::Sending(LibraryState &library, WindowState &window, AccountState &account, ProviderPause &pause,
    Approvals &approvals, CurrentProject &project, Turn &turn, Composer &composer, Chats &chats, Shipping &shipping,
    Requests &requests)
    : m_library(library)
    , m_window(window)
    , m_account(account)
    , m_pause(pause)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_composer(composer)
    , m_chats(chats)
    , m_shipping(shipping)
    , m_requests(requests)
    , m_work(window)
{
    connect(&turn, &Turn::statusChanged, this, &Sending::canSteerChanged);
    connect(&library, &LibraryState::changed, this, &Sending::canSteerChanged);
}

bool Sending::canSteer() const
{
    return m_turn.isRunning() && !m_turn.inBackground() && !m_turn.scheduledRun && m_turn.reply();
}

// The user is signing in or choosing a folder.
bool Sending::isOccupied() const
{
    return m_account.authenticating || m_project.picking;
}

bool Sending::hasDraft() const
{
    return !m_composer.draft().trimmed().isEmpty();
}

void Sending::send()
{
    const bool needsNoModel = m_composer.attachments().isEmpty() && m_shipping.isRequest(m_composer.draft());
    if (isModelPaused() && !needsNoModel)
        m_window.notify(busyProvider);
    else if (!m_composer.pendingImports.isEmpty())
        sendWhenRead();
    else if (canSteer())
        steer();
    else if (m_turn.isRunning() || hasDraft())
        submitInProject({});
}

void Sending::retry(const QUuid &request)
{
    if (isModelPaused())
        m_window.notify(busyProvider);
    else
        submitInProject({.retried = request});
}

// The pause concerns one model; the other one is somewhere else.
bool Sending::isModelPaused() const
{
    return m_pause.isActive() && m_composer.codeModel() == ChatModel::privateAI;
}

void Sending::sendWhenRead()
{
    const bool canGo = !isOccupied() && !m_turn.inBackground() && (!m_turn.isRunning() || canSteer());
    if (m_composer.sendsAfterImport() || !canGo || !hasDraft())
        return;
    m_composer.sendAfterImport([this, context = m_project.context(), run = m_turn.run()] {
        if (context == m_project.context() && run == m_turn.run() && !isOccupied() && !m_turn.inBackground())
            send();
    });
}

void Sending::steer()
{
    if (!hasDraft() || isOccupied())
        return;
    if (!m_approvals.pending().isEmpty())
        m_turn.changeReply()->redirected = true;
    for (const Approval &approval : m_approvals.pending())
        m_turn.markTool(approval.callID, Line::Step::Outcome::redirected);
    m_approvals.setPending({});
    m_composer.keepDraft();
    m_turn.stop();
    m_requests.submit({.isSteering = true});
}

// Until the network has told whether this still is the project, the message waits.
Task<> Sending::submitAfterCheck(Submission submission)
{
    const DraftID context = m_project.context();
    while (m_project.isBeingChecked())
        co_await Signal(&m_project, &CurrentProject::accessChanged);
    if (context == m_project.context())
        submitInProject(submission);
}

void Sending::submitInProject(const Submission &submission)
{
    if (m_project.isBeingChecked()) {
        m_work.restart(u"check"_s, submitAfterCheck(submission));
        return;
    }
    if (m_turn.isRunning() || m_account.authenticating || m_chats.resolveSavedProject()) {
        m_requests.submit(submission);
        return;
    }
    m_chats.chooseFolderAgain([this, submission, draft = m_composer.draft()] {
        if (draft == m_composer.draft())
            m_requests.submit(submission);
    });
}

void Sending::resumeInterrupted(const QUuid &id)
{
    const ThreadInfo *chat = m_library.currentChat();
    const Line *reply = chat && !chat->lines.isEmpty() ? &chat->lines.last() : nullptr;
    const bool isInterrupted =
        reply && reply->id == id && !reply->user && !reply->previousProject && !reply->failure.isEmpty();
    if (!isInterrupted || m_turn.isRunning())
        return;
    if (isModelPaused()) {
        m_window.notify(busyProvider);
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
    const QList<Approval> &pending = m_approvals.pending();
    const bool isPossible = !feedback.trimmed().isEmpty() && m_turn.isRunning() && !m_turn.inBackground() &&
                            !m_account.authenticating && !pending.isEmpty() && pending.first().token == token &&
                            m_turn.reply() && QFileInfo::exists(m_project.path());
    if (!isPossible)
        return false;
    m_turn.record(u"Denied · "_s + pending.first().title);
    m_turn.changeReply()->redirected = true;
    m_turn.markTool(pending.first().callID, Line::Step::Outcome::redirected);
    m_approvals.setPending(pending.sliced(1));
    m_composer.keepDraft();
    m_turn.stop();
    m_requests.submit({.suggestion = feedback});
    return true;
}
