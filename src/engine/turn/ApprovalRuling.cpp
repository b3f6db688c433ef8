#include "engine/turn/ApprovalRuling.h"

ApprovalRuling ruleOn(const Approval &approval, const StandingGrants &grants)
{
    // Without an input the agent has not said what it will run.
    const bool isCommand = approval.kind == u"execute" && !approval.inputKey.isEmpty();
    if (grants.command || (grants.edits && approval.canAutoEdit()) || (grants.everything && isCommand))
        return ApprovalRuling::allow;
    return grants.everything ? ApprovalRuling::refuse : ApprovalRuling::ask;
}
