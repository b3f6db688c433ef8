/*
 * Answers from the current state of the turn, account and window whether a banner may exist and
 * whether it may be seen now. The constructor merges the signals of those sources into changed(),
 * upon which listeners ask again. Apart from the last turn that reserved its single banner, no
 * answer is stored.
 */
#include "workspace/sponsor/BannerPlacement.h"

#include "workspace/core/Core.h"
#include "workspace/sending/TurnLaunch.h"
#include "workspace/sponsor/SponsorState.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/tools/ToolPrompts.h"

BannerPlacement::BannerPlacement(Core &core, ToolPrompts &prompts, RightPane &pane, SponsorState &state)
    : m_core(core)
    , m_prompts(prompts)
    , m_pane(pane)
    , m_state(state)
{
    connect(&core.turn, &Turn::statusChanged, this, &BannerPlacement::changed);
    connect(&core.library, &LibraryState::changed, this, &BannerPlacement::changed);
    connect(&core.approvals, &ApprovalState::pendingChanged, this, &BannerPlacement::changed);
    connect(&core.project, &CurrentProject::pickingChanged, this, &BannerPlacement::changed);
    connect(&core.window, &WindowState::modeChanged, this, &BannerPlacement::changed);
    connect(&core.window, &WindowState::layersChanged, this, &BannerPlacement::changed);
    connect(&core.window, &WindowState::showingAutomationsChanged, this, &BannerPlacement::changed);
    connect(&prompts, &ToolPrompts::toolPromptChanged, this, &BannerPlacement::changed);
    connect(&pane, &RightPane::expandedBrowserChanged, this, &BannerPlacement::changed);
}

QUuid BannerPlacement::bannerTurn() const
{
    const Turn &turn = m_core.turn;
    const std::optional<Account> &account = m_core.library.content().account;
    const bool isAtWork = turn.isRunning() && !turn.workingID().isNull() && turn.status() != TurnLaunch::connecting;
    // An account without the setting counts as sponsored here, and an explicit false rules the
    // banner out. WorkingBannerState::rotate() reads the same missing value as false, so such an
    // account gets a single banner that isn't renewed.
    const bool isSponsored = account && account->working_banner.value_or(true);
    return isAtWork && isSponsored && m_state.sponsorTopic() && !turn.scheduledRun() ? turn.run() : QUuid();
}

bool BannerPlacement::canShowBanner() const
{
    const WindowState &window = m_core.window;
    const bool isChatShown = window.mode() == WindowState::Mode::code && !m_core.turn.inBackground() &&
                             !window.showingAutomations() && !m_pane.expandedBrowser();
    const bool isUserBusy = m_prompts.toolPrompt() || m_core.approvals.hasPending() || window.showAccount() ||
                            window.gitOpen() || m_core.project.picking();
    // A non-null bannerTurn() also guarantees an account and a topic, which WorkingBannerState
    // dereferences without a check.
    return !bannerTurn().isNull() && isChatShown && !isUserBusy;
}

bool BannerPlacement::reserveSingleBanner(const QUuid &turn)
{
    // The exchange must stay last: short-circuiting keeps a turn from using up its reservation
    // while its banner can't be shown. A second call for the same turn finds its id stored and
    // gives false.
    return canShowBanner() && bannerTurn() == turn && std::exchange(m_singleBannerTurn, turn) != turn;
}
