#include "workspace/core/AccountState.h"

#include "engine/backend/Backend.h"
#include "platform/Crypto.h"
#include "workspace/core/LibraryState.h"

using namespace Qt::StringLiterals;

AccountState::AccountState(LibraryState &library, Backend &backend) : m_library(library), m_backend(backend) {}

Task<Account> AccountState::signedUp()
{
    if (!m_library.content().account) {
        const Account guest = co_await m_backend.requestAccount(u"signup"_s);
        // The user may have signed in meanwhile.
        if (!m_library.content().account)
            store(guest);
    }
    co_return *m_library.content().account;
}

void AccountState::signIn(const Account &account)
{
    Library &library = m_library.changeOutsideChats();
    if (library.account && !library.account->isSignedIn())
        library.previousID = library.account;
    store(account);
}

void AccountState::store(const Account &account)
{
    Library &library = m_library.changeOutsideChats();
    library.account = account;
    // What was planned before there was an account belongs to this one.
    for (ScheduledTask &task : library.scheduled) {
        if (task.owner.isEmpty())
            task.owner = automationOwner();
    }
    m_library.saveSoon();
}

Task<> AccountState::refresh(Account account)
{
    m_usageVersion = QUuid::createUuid();
    const QUuid version = m_usageVersion;
    const QJsonObject nothing;
    const Account fresh = co_await m_backend.requestAccount(u"account"_s, nothing, account.token);
    const std::optional<Account> &stored = m_library.content().account;
    if (version == m_usageVersion && stored && stored->token == account.token) {
        update(fresh);
        m_library.saveLater();
    }
}

void AccountState::refreshUsage()
{
    const std::optional<Account> &account = m_library.content().account;
    if (account && !account->token.isEmpty())
        m_work.restart(u"usage"_s, refresh(*account));
}

void AccountState::update(const Account &fresh)
{
    Account &account = *m_library.changeOutsideChats().account;
    // The backend leaves out counters that it does not know now. Those of another plan would be wrong.
    if (fresh.usage || fresh.plan != account.plan)
        account.usage = fresh.usage;
    account.working_banner = fresh.working_banner;
    account.plan = fresh.plan;
    account.tier = fresh.tier;
}

void AccountState::forgetUsage()
{
    m_usageVersion = QUuid::createUuid();
    if (m_library.content().account)
        m_library.changeOutsideChats().account->usage.reset();
}

QString AccountState::automationOwner() const
{
    const std::optional<Account> &account = m_library.content().account;
    return account ? QString::fromLatin1(Crypto::sha256(account->token.toUtf8()).toBase64()) : QString();
}
