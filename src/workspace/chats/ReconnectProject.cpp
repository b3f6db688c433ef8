#include "workspace/chats/Chats.h"

#include "platform/Paths.h"
#include "workspace/core/CommandKeys.h"
#include "workspace/core/Core.h"

#include <QDir>

using namespace Qt::StringLiterals;

void Chats::reconnectProject(const QUrl &folder)
{
    if (!m_core.project.needsReconnect() || m_core.turn.isRunning() || m_core.project.folder().isEmpty())
        return;
    const QString path = m_core.project.path();
    if (Paths::canonical(folder.toLocalFile()) != QDir::cleanPath(path)) {
        m_core.window.setError(u"Choose the original project folder. If it has moved, use “Change chat folder…” in the "
                               "chat’s menu. Use %1 to start a different project."_s.arg(CommandKeys::openFolder()));
        return;
    }
    // A copy that was put back is another folder, for which nothing that was allowed in the old one holds.
    m_core.project.rememberFolder(path);
    if (!m_core.guard.resolveSavedProject()) {
        m_core.window.setError(u"Brindlark can’t read this folder. Check its permissions."_s);
        return;
    }
    m_core.window.setError({});
    m_core.composer.requestFocus();
    m_core.window.notify(u"Connected to "_s + QDir(m_core.project.path()).dirName());
}
