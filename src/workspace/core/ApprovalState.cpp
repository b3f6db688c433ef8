#include "workspace/core/ApprovalState.h"

void ApprovalState::setPending(const QList<Approval> &pending)
{
    m_pending = pending;
    emit pendingChanged();
}
