#include "workspace/sending/TurnPreview.h"

#include "engine/agent/Agent.h"
#include "engine/library/ThreadInfo.h"
#include "engine/preview/buildPreview.h"
#include "engine/preview/ReactPreview.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

TurnPreview::TurnPreview(Core &core, ApprovalRouting &routing) : m_core(core), m_routing(routing), m_work(core.window)
{
    connect(&core.turn, &Turn::stopped, this, [this] { m_work.stop(); });
}

void TurnPreview::finish()
{
    const ThreadInfo *chat = m_core.turn.workingChat();
    const QString folder = chat ? chat->folder.toLocalFile() : QString();
    if (!isOutOfDate(folder))
        m_core.ending.finish();
    else if (m_core.guard.verifyRunProject())
        m_work.restart(u"build"_s, rebuild(folder));
}

// A build runs a program, so the user must have allowed commands. With full access the agent builds with the
// project's own tools.
bool TurnPreview::isOutOfDate(const QString &folder) const
{
    const Line *reply = m_core.turn.reply();
    const Agent *agent = m_core.turn.agent();
    // What the sandbox has blocked doesn't end the agent's work, as a "no" of the user does.
    const bool isDenied = reply && !reply->deniedKind.isEmpty() && reply->deniedKind != u"blocked";
    return reply && agent && agent->access() != Access::full && !isDenied && !reply->savedFiles.isEmpty() &&
           m_routing.automaticRun(folder) && ReactPreview::isNeeded(folder, reply->savedFiles);
}

Task<> TurnPreview::rebuild(QString folder)
{
    const QString title = u"Building React preview"_s;
    const Line before = *m_core.turn.reply();
    m_core.turn.setStatus(title);
    m_core.turn.writer.addActivity(*m_core.turn.changeReply(), title);
    m_core.turn.record(title);
    const std::optional<PreviewBuild> build = co_await buildPreview(folder);
    if (!m_core.guard.verifyRunProject())
        co_return;
    Line *reply = m_core.turn.changeReply();
    if (!build) {
        // None could start, so the reply tells of none.
        reply->steps = before.steps;
        reply->actions = before.actions;
    } else {
        const bool isBuilt = build->status == PreviewBuild::done;
        reply->steps.last().title = isBuilt ? u"Built React preview"_s : u"React preview not built"_s;
    }
    finishAfter(build.value_or(PreviewBuild()));
}

void TurnPreview::finishAfter(const PreviewBuild &build)
{
    if (build.status == PreviewBuild::done) {
        m_core.ending.finish();
    } else if (build.status == PreviewBuild::refused) {
        m_core.ending.fail(
            u"Source saved. Files in dist changed outside the preview. Review them before rebuilding."_s);
    } else if (build.issue) {
        m_core.turn.changeReply()->buildIssue = build.issue;
        m_core.ending.fail(build.issue->message() + u". Source saved."_s);
    } else {
        m_core.ending.fail(u"Source saved. The preview couldn’t rebuild. Check the project build before continuing."_s);
    }
}
