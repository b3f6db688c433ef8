#include "workspace/chats/Chats.h"

#include "platform/Paths.h"
#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

#include <QDir>

using namespace Qt::StringLiterals;

bool Chats::resolveSavedProject()
{
    const bool isReady = !m_project.needsReconnect() && !m_project.folderCheckPending();
    if (isReady || m_turn.isRunning() || m_project.folder().isEmpty())
        return isReady;
    if (!m_project.resolve())
        return false;
    m_composer.keepDraft();
    m_library.saveSoon();
    m_project.touchFiles();
    m_pane.restoreSite();
    return true;
}

void Chats::reconnectProject(const QUrl &folder)
{
    if (!m_project.needsReconnect() || m_turn.isRunning() || m_project.folder().isEmpty())
        return;
    const auto &permissions = m_library.content().projectPermissions;
    const auto known = permissions.find(m_project.path());
    const QString path = folder.toLocalFile();
    if (Paths::canonical(path) != QDir::cleanPath(m_project.path()) ||
        (known != permissions.end() && !known->matches(path))) {
        m_window.setError(u"Choose the original project folder. Use Ctrl+O to start a different project."_s);
        return;
    }
    if (!resolveSavedProject()) {
        m_window.setError(u"Brindlark can’t read this folder. Check its permissions."_s);
        return;
    }
    m_window.setError({});
    emit m_composer.focusRequested();
    m_window.notify(u"Connected to "_s + QDir(m_project.path()).dirName());
}

void Chats::disconnectProject()
{
    m_project.disconnect();
    m_composer.keepDraft();
    m_turn.stop();
    m_pane.detachChatTabs();
    m_pane.forgetDetachedTabs();
}
