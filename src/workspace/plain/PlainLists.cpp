#include "workspace/plain/PlainLists.h"

#include "engine/agent/ToolStep.h"
#include "engine/turn/ReplySegment.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"

using namespace Qt::StringLiterals;

PlainLists::PlainLists(
    const LibraryState &library, const Approvals &approvals, const CurrentProject &project, const Chats &chats)
    : m_library(library)
    , m_approvals(approvals)
    , m_project(project)
{
    connect(&library, &LibraryState::changed, this, &PlainLists::changed);
    connect(&library, &LibraryState::chatChanged, this, &PlainLists::changed);
    connect(&chats, &Chats::opened, this, &PlainLists::changed);
    connect(&approvals, &Approvals::pendingChanged, this, &PlainLists::approvalsChanged);
}

QVariantList PlainLists::chats() const
{
    QVariantList chats;
    for (const ThreadInfo &chat : m_library.content().threads) {
        if (chat.folder == m_project.folder())
            chats.append(QVariantMap{{u"id"_s, chat.id}, {u"title"_s, chat.title()}});
    }
    return chats;
}

static QString describe(const Line &line)
{
    QStringList parts;
    for (const ReplySegment &segment : ReplySegment::of(line)) {
        if (!segment.message.isEmpty())
            parts.append(segment.message);
        for (const Line::Step &step : segment.calls)
            parts.append(u"  › "_s + ToolStep::caption(step, !step.finished && !step.outcome) + u' ' +
                         ToolStep::filePath(step) + (step.outcome ? u" · "_s + textOf(*step.outcome) : QString()));
    }
    for (const QString &note : {denialLabel(line), line.failure}) {
        if (!note.isEmpty())
            parts.append(u"! "_s + note);
    }
    return parts.join(u'\n');
}

QVariantList PlainLists::lines() const
{
    QVariantList lines;
    if (const ThreadInfo *chat = m_library.currentChat()) {
        for (const Line &line : chat->lines)
            lines.append(QVariantMap{{u"user"_s, line.user}, {u"text"_s, describe(line)}, {u"id"_s, line.id}});
    }
    return lines;
}

QVariantList PlainLists::approvals() const
{
    QVariantList approvals;
    for (const Approval &approval : m_approvals.pending())
        approvals.append(QVariantMap{{u"token"_s, approval.token}, {u"title"_s, approval.title},
            {u"details"_s, approval.details}, {u"isCommand"_s, !approval.commandKey.isEmpty()}});
    return approvals;
}
