#pragma once

#include "workspace/sponsor/SponsorSlot.h"

/// A sponsor's page in the banner's place, for when Gravity has nothing. It reports the whole delivery, once.
class BannerFallback : public QObject
{
public:
    BannerFallback(const Services &services, SponsorState &state);

    SponsorSlot *slot() { return &m_slot; }

    void start(const QUuid &turn, const SponsorSummary &summary, const QString &token);
    /// A page that has filled the slot stays. Without a delivery, this is for a page that has lost its place.
    void finish(const SlotDelivery &delivery = {});
    /// For a page that is replaced: nothing is reported.
    void remove() { m_slot.close(); }

private:
    SponsorState &m_state;
    SponsorSlot m_slot;
    QString m_token;
    /// The open page's delivery has yet to be reported.
    bool m_isPending = false;
};
