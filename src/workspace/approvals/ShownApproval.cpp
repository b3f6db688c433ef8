#include "workspace/approvals/ShownApproval.h"

#include "base/Cell.h"
#include "engine/agent/textOnCard.h"
#include "workspace/approvals/UserDecisions.h"
#include "workspace/core/Core.h"

ShownApproval::ShownApproval(Core &core, const UserDecisions &decisions) : m_core(core), m_decisions(decisions)
{
    connect(&core.approvals, &ApprovalState::pendingChanged, this, &ShownApproval::refresh);
    connect(&core.approvals, &ApprovalState::accessChanged, this, &ShownApproval::refresh);
    connect(&core.turn, &Turn::statusChanged, this, &ShownApproval::refresh);
    connect(&core.turn, &Turn::inBackgroundChanged, this, &ShownApproval::refresh);
    connect(&core.project, &CurrentProject::folderChanged, this, &ShownApproval::refresh);
    connect(&core.window, &WindowState::modeChanged, this, &ShownApproval::refresh);
    connect(&core.window, &WindowState::showingAutomationsChanged, this, &ShownApproval::refresh);
}

ShownApproval::Kind ShownApproval::kind() const
{
    return m_request.kind == u"edit" ? Edit : m_request.kind == u"execute" ? Execute : Other;
}

// Only the title names the file, and a mark of direction in it would make "txt.sh" read as "hs.txt".
QString ShownApproval::title() const
{
    QString title = m_request.title.trimmed();
    return title == QStringView(m_request.details).trimmed() ? QString() : withHiddenMarked(title.replace(u'\n', u' '));
}

void ShownApproval::refresh()
{
    const QList<Approval> pending = m_core.approvals.pending();
    const bool isChatInSight = m_core.window.mode() == WindowState::Mode::code && !m_core.window.showingAutomations() &&
                               !m_core.turn.inBackground();
    const bool shows = isChatInSight && !pending.isEmpty();
    if (!shows && !m_isShown)
        return;
    const bool stays = shows && m_isShown && pending.first().token == token();
    const bool leaves = m_isShown && !stays;

    m_isShown = shows;
    if (leaves)
        emit left();
    if (shows) {
        // A diff can be long, and this runs at each change of the turn.
        if (!stays)
            m_details = textOnCard(pending.first());
        m_request = pending.first();
        m_pendingCount = int(pending.size());
        m_canRemember =
            m_request.projectEdit && m_core.approvals.access() == Access::ask && !m_core.project.folder().isEmpty();
        m_canGrantCommands = m_decisions.canGrantCommands(token());
    }
    emit changed();
    if (shows && !stays)
        emit arrived();
}
