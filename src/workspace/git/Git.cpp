#include "workspace/git/Git.h"

#include "workspace/core/Core.h"

void Git::showGit()
{
    if (m_core.project.hasFolder() && m_core.guard.verifyCurrentProject())
        m_core.window.setGitOpen(true);
}
