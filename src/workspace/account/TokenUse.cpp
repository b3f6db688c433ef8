#include "workspace/account/TokenUse.h"

#include "engine/inference/LocalTokens.h"

TokenUse::TokenUse(const LocalTokens &tokens)
{
    connect(&tokens, &LocalTokens::changed, this, [this, &tokens] { m_rows.show(tokenSummary(tokens)); });
}
