#include "workspace/core/ApprovalState.h"

void ApprovalState::setPending(const QList<Approval> &pending)
{
    m_pending = pending;
    QList<ApprovalCard> cards;
    for (const Approval &approval : pending)
        cards.append({approval.token, approval.title, approval.details, approval.kind, approval.projectEdit});
    m_cards.show(cards);
    emit pendingChanged();
}
