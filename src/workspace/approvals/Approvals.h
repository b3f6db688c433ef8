#pragma once

#include "workspace/approvals/AccessMode.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/approvals/ShownApproval.h"
#include "workspace/approvals/UserDecisions.h"
#include "workspace/core/Core.h"

/// What the agent may do, and who says so: an earlier grant, or the user.
class Approvals : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ApprovalState *state READ state CONSTANT)
    Q_PROPERTY(AccessMode *mode READ mode CONSTANT)
    Q_PROPERTY(UserDecisions *decisions READ decisions CONSTANT)
    Q_PROPERTY(ShownApproval *shown READ shown CONSTANT)

public:
    explicit Approvals(Core &core) : m_core(core) {}

    ApprovalState *state() { return &m_core.approvals; }
    ApprovalRouting *routing() { return &m_routing; }
    AccessMode *mode() { return &m_mode; }
    UserDecisions *decisions() { return &m_decisions; }
    ShownApproval *shown() { return &m_shown; }

private:
    Core &m_core;
    ApprovalRouting m_routing{m_core};
    AccessMode m_mode{m_core, m_routing};
    UserDecisions m_decisions{m_core, m_routing, m_mode};
    ShownApproval m_shown{m_core, m_decisions};
};
