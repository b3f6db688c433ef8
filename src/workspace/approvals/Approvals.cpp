#include "workspace/approvals/Approvals.h"

void Approvals::setPending(const QList<Approval> &pending)
{
    m_pending = pending;
    emit pendingChanged();
}
