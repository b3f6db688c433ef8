#include "workspace/account/UserAccount.h"

#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

UserAccount::UserAccount(Core &core)
    : m_core(core)
    , m_promptUpdates(core.library, core.services.prompts)
    , m_tokenUse(core.services.tokens)
{
    connect(&core.ending, &TurnEnding::ended, &core.account, &AccountState::refreshUsage);
    connect(&core.library, &LibraryState::changed, this, &UserAccount::followAccount);
    connect(&m_signIn, &SignIn::succeeded, this, &UserAccount::switched);
    connect(this, &UserAccount::switched, &core.account, &AccountState::refreshUsage);
}

QString UserAccount::accountLabel() const
{
    if (!isSignedIn())
        return u"Sign in"_s;
    return provider() == Provider::google ? u"Google account"_s : u"Apple account"_s;
}

QString UserAccount::site() const
{
    return m_core.services.backendSettings.site.toString();
}

void UserAccount::followAccount()
{
    const std::optional<Account> &account = m_core.library.content().account;
    if (account && account->isSignedIn())
        m_provider = account->google.value_or(false) ? Provider::google : Provider::apple;
    else
        m_provider = Provider::none;
}

void UserAccount::signOut()
{
    if (!m_signIn.isPossible() || !m_core.library.content().account)
        return;
    const QString token = m_core.library.content().account->token;
    // The agent that a chat keeps asks in the name of the old account.
    m_core.turn.stop();
    Library &library = m_core.library.change();
    library.account = std::exchange(library.previousID, std::nullopt);
    emit switched();
    m_core.library.saveSoon();
    m_work.start(endSession(token));
}

Task<> UserAccount::endSession(QString token)
{
    co_await m_core.services.http.send(m_core.services.backend.request("POST", u"logout"_s, token));
}
