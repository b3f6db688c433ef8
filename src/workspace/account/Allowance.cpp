#include "workspace/account/Allowance.h"

#include "base/Timing.h"
#include "base/toVariant.h"
#include "engine/schedule/DateTexts.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

static_assert(int(Allowance::Level::green) == int(Usage::MeterColor::green));

namespace {
struct Metric
{
    QString label;
    QString value;
};
BOOST_DESCRIBE_STRUCT(Metric, (), (label, value))
}

static QString windowLabel(const Usage &usage)
{
    if (!usage.metered.value_or(false))
        return u"High + XHigh"_s;
    return usage.window_hours == 168 ? u"Weekly"_s : u"5-hour"_s;
}

static QString percentLabel(const Usage &usage)
{
    return u"%1% left"_s.arg(usage.percentLeft());
}

static QString resetLabel(double resetTime)
{
    return DateTexts::dateAndTime(Date::fromUnix(resetTime), DateTexts::userLocale(), {});
}

static QList<Metric> usageRows(const Usage &window)
{
    QList<Metric> rows;
    if (window.metered.value_or(false))
        rows = {{windowLabel(window), window.balanceLabel()}};
    else
        rows = {{windowLabel(window), percentLabel(window)}, {u"Requests"_s, window.balanceLabel()}};
    if (window.reset_at)
        rows.append({u"Resets"_s, resetLabel(*window.reset_at)});
    return rows;
}

Allowance::Allowance(Core &core) : m_core(core), m_work(core.window)
{
    connect(&core.library, &LibraryState::changed, this, &Allowance::followAccount);
}

QString Allowance::percentLeft() const
{
    return m_balance ? percentLabel(*m_balance) : QString();
}

QString Allowance::summary() const
{
    if (m_balance)
        return windowLabel(*m_balance) + u" · "_s + m_balance->balanceLabel();
    return m_hasAccount ? u"Account usage unavailable"_s : u"Sign in with Apple or Google"_s;
}

QString Allowance::caption() const
{
    if (m_balance && m_balance->reset_at)
        return u"Resets "_s + resetLabel(*m_balance->reset_at);
    return m_balance && !m_balance->metered.value_or(false) ? u"Guest allowance."_s : QString();
}

QVariantList Allowance::windows() const
{
    if (!m_balance)
        return QVariantList() << toVariant(QList<Metric>{{u"Balance"_s, u"Unavailable"_s}});
    QVariantList windows;
    for (const Usage &window : m_balance->displayWindows())
        windows.append(toVariant(usageRows(window)));
    return windows;
}

void Allowance::refreshUsage()
{
    m_core.account.refreshUsage();
}

void Allowance::followAccount()
{
    const std::optional<Account> &stored = m_core.library.content().account;
    Account account = stored.value_or(Account());
    const QString owner = account.token + account.plan;
    const bool isSameOwner = owner == std::exchange(m_owner, owner);
    // Each reply makes the library forget the figures until the turn has ended. Meanwhile the ring would be empty.
    if (!account.usage && isSameOwner)
        account.usage = m_balance;
    const std::optional<Usage> balance = account.balance();
    if (stored.has_value() == m_hasAccount && balance == m_balance)
        return;
    m_hasAccount = stored.has_value();
    m_balance = balance;
    if (balance && balance->reset_at)
        m_work.restart(u"expiry"_s, expireAt(*balance->reset_at));
    emit changed();
}

// Else the ring of an idle window would go on saying that nothing is left.
Task<> Allowance::expireAt(double resetTime)
{
    constexpr double longestWait = 24 * 3600;
    while (Date::now().toUnix() <= resetTime) {
        const double seconds = std::min(resetTime - Date::now().toUnix(), longestWait);
        co_await delayCountingSleep(std::chrono::milliseconds(qint64(seconds * 1000) + 1));
    }
    followAccount();
}
