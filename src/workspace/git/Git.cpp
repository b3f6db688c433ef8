#include "workspace/git/Git.h"

#include "workspace/core/Core.h"

void Git::showGit()
{
    if (!m_core.project.hasFolder())
        return;
    // A folder that is back in its place can be used again.
    if (m_core.guard.resolveSavedProject() && m_core.guard.verifyCurrentProject())
        m_core.window.setGitOpen(true);
    else
        m_core.window.warn(u"Reconnect this project before using Git."_s);
}
