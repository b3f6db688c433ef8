/*
 * Fetches and shows the banner of the running turn, and counts its impressions. followPlacement()
 * reacts to changes: another turn stops the old rotate() coroutine, empties the banner and starts
 * a new one, while the same turn merely updates visibility. rotate() waits for the screen, asks
 * Gravity, shows the creative or the fallback page, then lets time pass in tick(). Turn and
 * account can change during any wait, so the state is asked afresh afterwards.
 */
#include "workspace/sponsor/WorkingBannerState.h"

#include "engine/backend/Backend.h"
#include "engine/sponsor/GravityBanner.h"
#include "engine/sponsor/replyOrNone.h"
#include "engine/sponsor/safeAddress.h"
#include "workspace/core/Core.h"
#include "workspace/sponsor/BannerPlacement.h"
#include "workspace/sponsor/SponsorState.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr int secondsOfBanner = 60;

WorkingBannerState::WorkingBannerState(Core &core, SponsorState &state, BannerPlacement &placement)
    : m_core(core)
    , m_state(state)
    , m_placement(placement)
    , m_creative(core.services.backend.http(), state)
    , m_fallback(core.services, state)
    , m_work(state)
{
    connect(&placement, &BannerPlacement::changed, this, &WorkingBannerState::followPlacement);
}

void WorkingBannerState::showTo(Audience *audience)
{
    m_audience = audience;
    connect(audience, &QObject::destroyed, this, &WorkingBannerState::followPlacement);
    followPlacement();
}

void WorkingBannerState::open()
{
    if (m_creative.isThere() && onScreen())
        m_state.openInBrowser(safeAddress(m_creative.content().clickUrl));
}

void WorkingBannerState::followPlacement()
{
    // Without an audience there is no turn, so the code below also stops the rotation when nobody
    // is left to show it to.
    const QUuid turn = m_audience ? m_placement.bannerTurn() : QUuid();
    const bool isAnotherTurn = std::exchange(m_turn, turn) != turn;
    m_canShow = m_audience && m_placement.canShowBanner();
    // The fallback page ends as soon as it loses its place, even within the same turn. finish()
    // settles its report if that is still due.
    if (isAnotherTurn || !canShow())
        m_fallback.finish();
    if (!isAnotherTurn)
        return;
    m_work.stop();
    m_creative.show({});
    // Impressions are remembered for one turn; the next may count the same address again.
    m_seen.clear();
    if (!turn.isNull()) {
        // A turn that may have a banner implies an account, so this can't be empty.
        m_token = m_core.library.content().account->token;
        m_work.start(rotate());
    }
}

// The library tells of a change only when the event loop runs next.
bool WorkingBannerState::isCurrent() const
{
    return m_placement.bannerTurn() == m_turn && m_state.isSignedIn(m_token);
}

bool WorkingBannerState::onScreen() const
{
    return isCurrent() && m_placement.canShowBanner() && m_audience->canSee();
}

bool WorkingBannerState::measurable() const
{
    return onScreen() && m_audience->isAttentive();
}

// 0 unless the backend wants to be asked again within a minute.
static int secondsToRetry(const HttpReply &reply)
{
    // A missing or unreadable header becomes 0. "30" gives 30, while "120" is out of range and
    // gives 0, so the reply is then handled as an ordinary empty one.
    const int seconds = reply.status == 204 ? reply.headers.value("retry-after").toInt() : 0;
    return seconds >= 1 && seconds <= 60 ? seconds : 0;
}

Task<> WorkingBannerState::rotate()
{
    // Read once for the whole turn. True means a banner that is renewed, unset means a single one.
    const bool rotating = m_core.library.content().account->working_banner.value_or(false);
    while (true) {
        while (!onScreen())
            co_await tick();
        // Reserved before the request, so a failed request uses up the turn's single banner too.
        if (!rotating && !m_placement.reserveSingleBanner(m_turn))
            co_return;
        // A turn without a topic is never on the screen.
        const SponsorTopic topic = *m_state.sponsorTopic();
        const HttpReply reply = co_await request(topic, rotating);
        if (!isCurrent())
            co_return;
        if (const int seconds = rotating ? secondsToRetry(reply) : 0) {
            m_state.setAdStatus(u"Waiting for banner refresh"_s);
            // The former banner stays meanwhile, because it is replaced further down. These
            // seconds bypass tick(), so they bring no impression.
            for (int waited = 0; waited < seconds; ++waited)
                co_await m_audience->nextSecond();
            continue;
        }

        // From here the reply decides what stands in the place, so the former fallback page goes
        // without a report.
        m_fallback.remove();
        const QByteArray inventory = reply.headers.value("x-morvik-inventory");
        if (inventory == "disabled") {
            m_creative.show({});
            co_return;
        }
        const bool isFilled = show(reply);
        if (rotating && inventory == "live")
            fallBackOrReport(reply, topic);
        if (!rotating && !isFilled)
            co_return;

        // Counts seconds with an attentive user and no pointer over the banner: 60 of those plus
        // 20 unattended make at least 80 before the next request. An unfilled place waits just as
        // long. For a single banner the count stays at 0, so this ticks on until followPlacement()
        // stops the work.
        for (int measured = 0; measured < secondsOfBanner;) {
            co_await tick();
            measured += rotating && measurable() && !m_hovering;
        }
    }
}

Task<HttpReply> WorkingBannerState::request(SponsorTopic topic, bool rotating)
{
    Backend &backend = m_core.services.backend;
    m_state.setAdStatus(u"Requesting Gravity banner"_s);
    return replyOrNone(backend.http(), GravityBanner::request(backend, m_turn, m_token, rotating, topic));
}

// False when the reply holds no creative.
bool WorkingBannerState::show(const HttpReply &reply)
{
    // Any status but 200 clears the former creative.
    m_creative.show(reply.status == 200 ? BannerCreative::decode(reply.body, m_seen) : std::nullopt);
    if (m_creative.isThere())
        return true;
    const bool isAnswered = reply.status == 200 || reply.status == 204;
    m_state.setAdStatus(isAnswered ? u"No Gravity banner returned"_s : u"Gravity request failed"_s);
    return false;
}

// Of topics alone. Gives std::nullopt when the reply so far is sensitive.
static std::optional<SponsorSummary> fallbackSummary(SponsorTopic topic, const Line *reply)
{
    const QString text = reply ? QString(reply->text).trimmed() : QString();
    const std::optional<SponsorTopic> replyTopic = classify(text);
    if (!replyTopic)
        return std::nullopt;
    // The sentences are made from topics, so no words of the user or the reply reach the page.
    return SponsorSummary{
        GravityBanner::sentence(topic), text.isEmpty() ? QString() : GravityBanner::sentence(*replyTopic)};
}

void WorkingBannerState::fallBackOrReport(const HttpReply &reply, SponsorTopic topic)
{
    const bool isOffered = reply.headers.value("x-morvik-fallback") == GravityBanner::placementID.latin1();
    const bool isWanted = isOffered && !m_creative.isThere() && onScreen();
    // One of the two branches sees to the report: a started fallback reports for Gravity as well
    // when it finishes, so reporting here too would count the delivery twice.
    if (const auto summary = isWanted ? fallbackSummary(topic, m_core.turn.reply()) : std::nullopt)
        m_fallback.start(m_turn, *summary, m_token);
    else
        m_state.report(u"banner"_s, {{u"gravity"_s}, m_creative.isThere()}, m_token);
}

// One second of the banner's life. An impression counts only when somebody was looking at both its ends.
Task<> WorkingBannerState::tick()
{
    // Both ends are compared because the banner may be covered or the user gone within the second.
    const bool wasShown = m_creative.isThere() && onScreen();
    const bool wasMeasurable = measurable();
    co_await m_audience->nextSecond();
    if (!wasShown || !onScreen())
        co_return;
    m_state.setAdStatus(u"Shown · Gravity"_s);
    const HttpRequest impression{.url = safeAddress(m_creative.content().impUrl), .limit = 5s};
    if (!wasMeasurable || !measurable() || impression.url.isEmpty() || m_seen.contains(impression.url))
        co_return;
    // Noted before sending, so an impression that fails isn't sent again.
    m_seen.insert(impression.url);
    co_await replyOrNone(m_core.services.backend.http(), impression);
}
