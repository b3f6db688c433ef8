#pragma once

#include "engine/sponsor/SponsorTopic.h"
#include "workspace/sponsor/Audience.h"
#include "workspace/sponsor/BannerFallback.h"
#include "workspace/sponsor/ShownCreative.h"

#include <QPointer>

class BannerPlacement;
struct Core;

/// The sponsored line above the composer while a turn runs, and the loop that feeds it.
///
/// An account with `working_banner` gets a new line after each minute in which somebody has looked. One without the
/// flag gets a single line for the turn.
class WorkingBannerState : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canShow READ canShow NOTIFY canShowChanged)
    Q_PROPERTY(ShownCreative *creative READ creative CONSTANT)
    /// Has a page only while there is no creative.
    Q_PROPERTY(SponsorSlot *fallback READ fallback CONSTANT)
    /// The view says so. A line is not replaced under the pointer.
    Q_PROPERTY(bool hovering MEMBER m_hovering)

public:
    WorkingBannerState(Core &core, SponsorState &state, BannerPlacement &placement);

    /// Without one there is no banner, and nothing is requested.
    void showTo(Audience *audience);

    bool canShow() const { return m_canShow; }
    ShownCreative *creative() { return &m_creative; }
    SponsorSlot *fallback() { return m_fallback.slot(); }

    /// The user has pressed the creative.
    Q_INVOKABLE void open();

signals:
    void canShowChanged();

private:
    void followPlacement();
    bool isCurrent() const;
    bool onScreen() const;
    bool measurable() const;

    Task<> rotate();
    Task<HttpReply> request(SponsorTopic topic, bool rotating);
    bool show(const HttpReply &reply);
    void fallBackOrReport(const HttpReply &reply, SponsorTopic topic);
    Task<> tick();

    Core &m_core;
    SponsorState &m_state;
    BannerPlacement &m_placement;
    QPointer<Audience> m_audience;
    ShownCreative m_creative;
    BannerFallback m_fallback;
    Q_OBJECT_BINDABLE_PROPERTY(WorkingBannerState, bool, m_canShow, &WorkingBannerState::canShowChanged)
    bool m_hovering = false;

    /// Null while there is no loop.
    QUuid m_turn;
    QString m_token;
    /// The impressions that were counted in this turn. Their creatives are not shown again.
    QSet<QUrl> m_seen;
    Scope m_work;
};
