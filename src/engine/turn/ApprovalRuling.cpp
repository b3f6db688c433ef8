#include "engine/turn/ApprovalRuling.h"

ApprovalRuling ruleOn(const Approval &approval, const StandingGrants &grants)
{
    // Without an input the agent has not said what it will run.
    const bool isCommand = approval.kind == u"execute" && !approval.inputKey.isEmpty();
    // The agent's own rules leave it only temporary files outside the project, which its commands can change as well.
    const bool needsNobody = isCommand || approval.canAutoEditOutside();
    if (grants.command || (grants.edits && approval.canAutoEdit()) || (grants.everything && needsNobody))
        return ApprovalRuling::allow;
    return grants.everything ? ApprovalRuling::refuse : ApprovalRuling::ask;
}
