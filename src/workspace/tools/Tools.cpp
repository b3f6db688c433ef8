#include "workspace/tools/Tools.h"

Tools::Tools(Core &core) : m_prompts(core), m_table(core) {}
