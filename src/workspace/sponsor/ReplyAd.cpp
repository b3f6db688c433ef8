/*
 * Prepares an ad once a reply has ended, and takes it away when the chat moves on. consider()
 * filters the reply and remembers its line and token, prepareReplyAd() waits for a summary and
 * opens the slot, and withdraw() undoes both. isWanted() is the shared test, asked after the wait
 * and at each change of the turn or library.
 */
#include "workspace/sponsor/ReplyAd.h"

#include "workspace/core/Core.h"
#include "workspace/sponsor/SponsorState.h"

using namespace Qt::StringLiterals;

ReplyAd::ReplyAd(Core &core, SponsorState &state)
    : m_core(core)
    , m_state(state)
    , m_slot(core.services, state, SponsorSlot::Form::reply)
    , m_work(state)
{
    connect(&core.ending, &TurnEnding::replied, this, &ReplyAd::consider);
    connect(&core.turn, &Turn::stopped, this, &ReplyAd::withdraw);
    const auto review = [this] {
        // A null line means there is nothing to withdraw, so these frequent signals then cost
        // nothing.
        if (!m_line.isNull() && !isWanted())
            withdraw();
    };
    connect(&core.turn, &Turn::statusChanged, this, review);
    connect(&core.library, &LibraryState::changed, this, review);
    connect(&core.library, &LibraryState::chatChanged, this, review);

    connect(&m_slot, &SponsorSlot::statusReported, &state, &SponsorState::setAdStatus);
    connect(&m_slot, &SponsorSlot::deliveryReported, this,
        [this](const SlotDelivery &delivery) { m_state.report(u"reply"_s, delivery, m_token); });
}

void ReplyAd::consider(const QString &reply, bool wasScheduled)
{
    const std::optional<Account> &account = m_core.library.content().account;
    if (wasScheduled || reply.trimmed().isEmpty() || !account || !m_core.turn.reply())
        return;
    const QString message = m_core.library.currentChat()->lastRequest();
    // The launch may have ruled out a topic for reasons the text doesn't show, such as a shared
    // window, so that is checked besides both texts.
    if (!m_state.sponsorTopic() || message.isEmpty() || !classify(message) || !classify(reply)) {
        m_state.setAdStatus(u"Skipped for privacy"_s);
        return;
    }
    // Line and token must be set before the work starts, since isWanted() compares against them.
    m_line = m_core.turn.reply()->id;
    m_token = account->token;
    m_state.setAdStatus(u"Preparing reply ad"_s);
    m_work.start(prepareReplyAd(message, reply));
}

Task<> ReplyAd::prepareReplyAd(QString message, QString reply)
{
    const std::optional<SponsorSummary> summary = co_await SponsorSummary::generate(m_token, message, reply);
    // During the wait a new turn may have started or the account changed.
    if (!isWanted())
        co_return;
    m_state.setAdStatus(summary ? u"Requesting reply ad"_s : u"No reply ad"_s);
    if (summary) {
        m_slot.open(m_line, *summary, m_token);
        m_adID = m_line;
    }
}

bool ReplyAd::isWanted() const
{
    const Line *last = m_core.turn.reply();
    return !m_core.turn.isRunning() && last && last->id == m_line && m_state.isSignedIn(m_token);
}

void ReplyAd::withdraw()
{
    m_work.stop();
    m_line = QUuid();
    m_adID = QUuid();
    m_slot.close();
}
