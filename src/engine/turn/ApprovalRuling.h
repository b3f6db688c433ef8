#pragma once

#include "engine/agent/Approval.h"

/// What becomes of a request of the agent.
enum class ApprovalRuling {
    allow,
    refuse,
    /// Only the user can tell.
    ask,
};

/// What the user has allowed before the request came.
struct StandingGrants
{
    /// This very command, or all of the turn.
    bool command = false;
    /// Changes of files that hold no secrets.
    bool edits = false;
    /// Whatever the sandbox lets through, so that nothing is asked at all.
    bool everything = false;
};

ApprovalRuling ruleOn(const Approval &approval, const StandingGrants &grants);
