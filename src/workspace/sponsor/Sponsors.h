#pragma once

#include "workspace/sponsor/BannerPlacement.h"
#include "workspace/sponsor/ReplyAd.h"
#include "workspace/sponsor/SponsorState.h"
#include "workspace/sponsor/WorkingBannerState.h"

/// The sponsored lines that pay for the free allowance. No other feature calls them: they listen, and never delay a
/// turn.
class Sponsors : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(SponsorState *state READ state CONSTANT)
    Q_PROPERTY(WorkingBannerState *banner READ banner CONSTANT)
    Q_PROPERTY(ReplyAd *reply READ reply CONSTANT)

public:
    Sponsors(Core &core, UserAccount &account, ToolPrompts &prompts, RightPane &pane, TurnLaunch &launch)
        : m_state(core, account, launch)
        , m_placement(core, prompts, pane, m_state)
        , m_banner(core, m_state, m_placement)
        , m_reply(core, m_state)
    {
    }

    SponsorState *state() { return &m_state; }
    WorkingBannerState *banner() { return &m_banner; }
    ReplyAd *reply() { return &m_reply; }

private:
    SponsorState m_state;
    BannerPlacement m_placement;
    WorkingBannerState m_banner;
    ReplyAd m_reply;
};
