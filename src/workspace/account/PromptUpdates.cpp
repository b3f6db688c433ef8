#include "workspace/account/PromptUpdates.h"

#include "engine/prompts/PromptCatalog.h"
#include "workspace/core/LibraryState.h"

using namespace Qt::StringLiterals;

PromptUpdates::PromptUpdates(LibraryState &library, PromptCatalog &prompts) : m_library(library), m_prompts(prompts)
{
    connect(&library, &LibraryState::changed, this, &PromptUpdates::followAccount);
}

void PromptUpdates::followAccount()
{
    const std::optional<Account> &account = m_library.content().account;
    const QString token = account ? account->token : QString();
    if (token == m_token)
        return;
    m_token = token;
    m_work.restart(u"prompts"_s, m_prompts.run(token));
}
