#include "workspace/turn/TurnPreview.h"

#include "engine/files/ReactPreview.h"
#include "engine/library/ThreadInfo.h"
#include "engine/preview/buildPreview.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"
#include "workspace/window/WindowState.h"

using namespace Qt::StringLiterals;

TurnPreview::TurnPreview(
    WindowState &window, Turn &turn, TurnEnding &ending, ProjectGuard &guard, ApprovalRouting &approvals)
    : m_turn(turn)
    , m_ending(ending)
    , m_guard(guard)
    , m_approvals(approvals)
    , m_work(window)
{
    connect(&turn, &Turn::stopped, this, [this] { m_work.stop(); });
}

void TurnPreview::finish()
{
    const ThreadInfo *chat = m_turn.workingChat();
    const QString folder = chat ? chat->folder.toLocalFile() : QString();
    if (!isOutOfDate(folder))
        m_ending.finish();
    else if (m_guard.verifyRunProject())
        m_work.restart(u"build"_s, rebuild(folder));
}

// A build runs a program, so the user must have allowed commands.
bool TurnPreview::isOutOfDate(const QString &folder) const
{
    const Line *reply = m_turn.reply();
    return reply && reply->deniedKind.isEmpty() && !reply->savedFiles.isEmpty() && m_approvals.automaticRun(folder) &&
           ReactPreview::isNeeded(folder, reply->savedFiles);
}

Task<> TurnPreview::rebuild(QString folder)
{
    const QString title = u"Building React preview"_s;
    m_turn.setStatus(title);
    m_turn.writer.addActivity(*m_turn.changeReply(), title);
    m_turn.record(title);
    const std::optional<PreviewBuild> build = co_await buildPreview(folder);
    if (m_guard.verifyRunProject())
        finishAfter(build.value_or(PreviewBuild()));
}

void TurnPreview::finishAfter(const PreviewBuild &build)
{
    if (build.status == PreviewBuild::done) {
        m_ending.finish();
    } else if (build.status == PreviewBuild::refused) {
        m_ending.fail(u"Source saved. Files in dist changed outside the preview. Review them before rebuilding."_s);
    } else if (build.issue) {
        m_turn.changeReply()->buildIssue = build.issue;
        m_ending.fail(build.issue->message() + u". Source saved."_s);
    } else {
        m_ending.fail(u"Source saved. The preview couldn’t rebuild. Check the project build before continuing."_s);
    }
}
