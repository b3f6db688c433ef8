/*
 * Holds what the sponsored lines have in common: the topic of the latest launch, one status text,
 * and a scope for reports and opened links. Each launch replaces the topic, and the lines read it
 * when they decide whether to appear. An account switch resets the status text alone.
 */
#include "workspace/sponsor/SponsorState.h"

#include "engine/backend/Backend.h"
#include "platform/DesktopPrograms.h"
#include "workspace/account/UserAccount.h"
#include "workspace/core/Core.h"
#include "workspace/sending/TurnLaunch.h"

using namespace Qt::StringLiterals;

SponsorState::SponsorState(Core &core, UserAccount &account, TurnLaunch &launch) : m_core(core)
{
    const auto beginAnew = [this] { m_adStatus = u"Waiting for a message"_s; };
    beginAnew();
    connect(&account, &UserAccount::switched, this, beginAnew);
    connect(&launch, &TurnLaunch::launched, this, &SponsorState::noteLaunch);
}

void SponsorState::noteLaunch(const QUuid &chat, ChatModel model)
{
    const bool isPrivate = m_core.computer.isWindowShared() || model == ChatModel::uncensored;
    // A private launch clears the former topic too, so an earlier request can't bring an ad to
    // this turn.
    m_sponsorTopic = isPrivate ? std::nullopt : classify(m_core.library.chat(chat)->lastRequest());
}

bool SponsorState::isSignedIn(const QString &token) const
{
    const std::optional<Account> &account = m_core.library.content().account;
    return account && account->token == token;
}

void SponsorState::report(const QString &surface, const SlotDelivery &delivery, const QString &token)
{
    AdDelivery record{.surface = surface, .attempted = delivery.attempted};
    // The last attempt is the one that filled: {"gravity", "x"} gives "x". Without attempts nobody
    // is named, even if the delivery says filled.
    if (delivery.filled && !delivery.attempted.isEmpty())
        record.filled = delivery.attempted.last();
    m_work.start(m_core.services.backend.report(record, token));
}

void SponsorState::openInBrowser(const QUrl &address)
{
    m_work.start(DesktopPrograms::openLink(address));
}
