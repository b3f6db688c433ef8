/*
 * Runs a sponsor's page in the banner's place and turns its outcome into one report. start() opens
 * the slot and marks a report as due; a delivery, a timeout or the caller then leads to finish(),
 * which settles it.
 */
#include "workspace/sponsor/BannerFallback.h"

#include "workspace/sponsor/SponsorState.h"

using namespace Qt::StringLiterals;

BannerFallback::BannerFallback(const Services &services, SponsorState &state)
    : m_state(state)
    , m_slot(services, state, SponsorSlot::Form::workingBanner)
{
    connect(&m_slot, &SponsorSlot::deliveryReported, this, &BannerFallback::finish);
    connect(&m_slot, &SponsorSlot::statusReported, this, [this](const QString &status) {
        if (status == u"Timed out")
            finish();
        else if (status.startsWith(u"Shown"))
            m_state.setAdStatus(status);
    });
}

void BannerFallback::start(const QUuid &turn, const SponsorSummary &summary, const QString &token)
{
    m_token = token;
    m_isPending = true;
    m_state.setAdStatus(u"Requesting working ad"_s);
    m_slot.open(turn, summary, token);
}

void BannerFallback::finish(const SlotDelivery &delivery)
{
    if (!m_slot.page())
        return;
    if (!delivery.filled)
        m_slot.close();
    // A filled page that is closed later comes through here again and must not be reported twice.
    if (!std::exchange(m_isPending, false))
        return;
    if (!delivery.filled)
        m_state.setAdStatus(u"No working ad returned"_s);
    // SponsorState::report() names the last attempt as the filler. With no attempts listed, that
    // would be "gravity", which had nothing, so such a delivery counts as unfilled.
    const bool isFilled = delivery.filled && !delivery.attempted.isEmpty();
    m_state.report(u"banner"_s, {QStringList{u"gravity"_s} + delivery.attempted, isFilled}, m_token);
}
