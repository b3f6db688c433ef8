#include "workspace/account/SignOut.h"

#include "engine/backend/Backend.h"
#include "workspace/account/AccountState.h"
#include "workspace/library/LibraryState.h"
#include "workspace/Services.h"
#include "workspace/turn/Turn.h"

using namespace Qt::StringLiterals;

SignOut::SignOut(const Services &services, LibraryState &library, AccountState &account, Turn &turn)
    : m_http(services.http)
    , m_backend(services.backend)
    , m_library(library)
    , m_account(account)
    , m_turn(turn)
{
}

void SignOut::signOut()
{
    if (m_turn.isRunning() || m_account.authenticating || !m_library.content().account)
        return;
    const QString token = m_library.content().account->token;
    // The agent that a chat keeps asks in the name of the old account.
    m_turn.stop();
    Library &library = m_library.change();
    library.account = std::exchange(library.previousID, std::nullopt);
    m_account.refreshUsage();
    m_library.saveSoon();
    m_work.start(endSession(token));
}

Task<> SignOut::endSession(QString token)
{
    co_await m_http.send(m_backend.request("POST", u"logout"_s, token));
}
