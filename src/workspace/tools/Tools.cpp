#include "workspace/tools/Tools.h"

#include "workspace/core/Core.h"
#include "workspace/tools/ownTools.h"

Tools::Tools(Core &core) : m_prompts(core), m_table(core, m_prompts)
{
    addAskQuestion(m_table);
    addSearchChats(m_table, core.library);
    addWebSearch(m_table, core.services.search);
    addWebFetch(m_table, core.services.http);
}
