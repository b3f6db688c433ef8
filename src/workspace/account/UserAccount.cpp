#include "workspace/account/UserAccount.h"

#include "engine/backend/Backend.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

UserAccount::UserAccount(Core &core)
    : m_core(core)
    , m_promptUpdates(core.library, core.services.prompts)
    , m_tokenUse(core.services.tokens)
{
    connect(&core.ending, &TurnEnding::ended, &core.account, &AccountState::refreshUsage);
}

void UserAccount::signOut()
{
    if (m_core.turn.isRunning() || m_core.account.authenticating() || !m_core.library.content().account)
        return;
    const QString token = m_core.library.content().account->token;
    // The agent that a chat keeps asks in the name of the old account.
    m_core.turn.stop();
    Library &library = m_core.library.change();
    library.account = std::exchange(library.previousID, std::nullopt);
    emit switched();
    m_core.account.refreshUsage();
    m_core.library.saveSoon();
    m_work.start(endSession(token));
}

Task<> UserAccount::endSession(QString token)
{
    co_await m_core.services.http.send(m_core.services.backend.request("POST", u"logout"_s, token));
}
