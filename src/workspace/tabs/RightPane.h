#pragma once

#include "engine/tabs/OpenTab.h"
#include "engine/turn/TurnContext.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QSet>
#include <QUuid>

struct Core;
struct ProjectTabs;

/// The tabs beside the chat.
class RightPane : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool browser READ browser WRITE setBrowser NOTIFY browserChanged)

public:
    explicit RightPane(Core &core);

    /// The pane is on the screen.
    bool browser() const { return m_browser; }
    void setBrowser(bool isShown) { m_browser = isShown; }

    /// Keeps the tabs of the chat on the screen with it, before the user leaves it.
    void detachChatTabs();
    /// Puts back what belongs to the context on the screen.
    void restoreSite() {}
    /// Drops what was taken out of the pane for the context on the screen.
    void forgetDetachedTabs() {}
    /// Drops what is kept for a chat that was deleted or has left its folder.
    void forgetChat(const QUuid &chat) { hiddenPanes.remove(chat); }

    /// Looks for a site to preview after the chat was answered.
    void findSite(const QUuid &answeredChat) { Q_UNUSED(answeredChat) }
    /// Previews the site when this saved file is its first page. The path is relative to the project.
    void previewSavedHomepage(const QString &savedFile) { Q_UNUSED(savedFile) }
    /// Shows a file of the project as a text.
    void openDocument(const QString &file) { Q_UNUSED(file) }
    /// The file that the pane shows, as a page or as a text.
    std::optional<TurnContext::Shown> shownFile() const { return {}; }

    QList<OpenTab> tabs;
    /// The selected tab.
    QUuid tabID;

    /// The chats whose pane the user has hidden.
    QSet<QUuid> hiddenPanes;

signals:
    void browserChanged();

private:
    std::optional<ProjectTabs> projectTabs(const ThreadInfo &chat) const;

    Core &m_core;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(RightPane, bool, m_browser, false, &RightPane::browserChanged)
};
