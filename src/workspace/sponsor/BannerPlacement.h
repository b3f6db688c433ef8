#pragma once

#include <QObject>
#include <QUuid>

class RightPane;
class SponsorState;
class ToolPrompts;
struct Core;

/// Which turn may have a banner, and when the banner must make way.
class BannerPlacement : public QObject
{
    Q_OBJECT

public:
    BannerPlacement(Core &core, ToolPrompts &prompts, RightPane &pane, SponsorState &state);

    /// The running turn, if it may have a banner at all. Else null.
    QUuid bannerTurn() const;
    /// The turn's chat is on the screen, and nothing else wants the user.
    bool canShowBanner() const;
    /// True at most once for a turn, and only while its banner can be shown.
    bool reserveSingleBanner(const QUuid &turn);

signals:
    /// Either answer may have changed.
    void changed();

private:
    Core &m_core;
    ToolPrompts &m_prompts;
    RightPane &m_pane;
    SponsorState &m_state;
    QUuid m_singleBannerTurn;
};
