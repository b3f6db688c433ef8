#pragma once

#include "workspace/core/AccountState.h"
#include "workspace/core/ApprovalState.h"
#include "workspace/core/Composer.h"
#include "workspace/core/ComputerUse.h"
#include "workspace/core/CurrentProject.h"
#include "workspace/core/LibraryState.h"
#include "workspace/core/Preferences.h"
#include "workspace/core/ProjectGuard.h"
#include "workspace/core/ProviderPause.h"
#include "workspace/core/Services.h"
#include "workspace/core/Turn.h"
#include "workspace/core/TurnEnding.h"
#include "workspace/core/WindowState.h"

/// The state that all features share. It knows none of them: what they must hear of, it signals.
///
/// Each member is handed some of those above it.
struct Core
{
    const Services services;
    Preferences preferences{services.settings};
    LibraryState library{services.keys};
    WindowState window{library};
    AccountState account{library, services.backend};
    ProviderPause pause{window, account};
    ApprovalState approvals{};
    CurrentProject project{library, approvals};
    ComputerUse computer{};
    Turn turn{library, project, approvals, computer};
    Composer composer{library, window, project, turn};
    TurnEnding ending{window, computer, turn, composer};
    ProjectGuard guard{library, project, turn, composer, ending};

    /// The turn for which the agent may be allowed to use the computer. Null when there is none.
    QUuid computerUseContext() const;
};
