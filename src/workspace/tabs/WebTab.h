#pragma once

#include "engine/tabs/PaneHistory.h"
#include "engine/tabs/ShownFiles.h"
#include "workspace/tabs/TabPage.h"
#include "workspace/tabs/TabReview.h"

#include <QPointer>
#include <QUuid>

class SideChats;
class SideChatSession;
struct Core;
Q_MOC_INCLUDE("workspace/sidechat/SideChatSession.h")

/// One tab beside the chat, whatever it shows. `RightPane` makes it, and lets it go with `deleteLater()`.
///
/// It knows which pane it shows and has shown. What a pane remembers is kept in `page`, `review`, `shownFiles` and
/// `sideChat`.
class WebTab : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(TabPaneEnum::Kind kind READ kind NOTIFY paneChanged)
    Q_PROPERTY(QString path READ path NOTIFY paneChanged)
    Q_PROPERTY(bool needsProject READ needsProject NOTIFY paneChanged)
    Q_PROPERTY(QString reloadTitle READ reloadTitle NOTIFY paneChanged)
    Q_PROPERTY(bool canGoBack READ canGoBack NOTIFY historyChanged)
    Q_PROPERTY(bool canGoForward READ canGoForward NOTIFY historyChanged)
    Q_PROPERTY(bool usesPaneHistory READ usesPaneHistory NOTIFY historyChanged)
    Q_PROPERTY(QString search READ search WRITE setSearch NOTIFY searchChanged)
    Q_PROPERTY(QString site READ site CONSTANT)
    Q_PROPERTY(TabPage *page READ page CONSTANT)
    Q_PROPERTY(TabReview *review READ review CONSTANT)
    Q_PROPERTY(SideChatSession *sideChat READ sideChat CONSTANT)

public:
    WebTab(Core &core, SideChats &sideChats, const QString &site, WebTab *opener, QObject *parent);

    QUuid id() const { return m_id; }
    /// The tab from which this one was opened. Null when there was none, or it is gone.
    WebTab *opener() const { return m_opener; }

    TabPage *page() { return &m_page; }
    const TabPage *page() const { return &m_page; }
    TabReview *review() { return &m_review; }
    ShownFiles &shownFiles() { return m_shownFiles; }
    SideChatSession *sideChat() { return m_sideChat; }

    /// The entry file of the site that it previews. Empty for any other tab.
    QString site() const { return m_site; }
    /// It has a site only to show one chosen file of it.
    bool isFilePreview() const { return m_isFilePreview; }
    void setFilePreview(bool isFilePreview) { m_isFilePreview = isFilePreview; }
    bool isProjectPreview() const { return !m_site.isEmpty() && !m_isFilePreview; }
    /// The file of its site that it shows. Empty without a site.
    QString pageFile() const { return m_page.site() ? m_page.site()->pageFile() : QString(); }

    const PaneHistory &history() const { return m_history; }
    const TabPane &pane() const { return m_history.pane; }
    TabPane::Kind kind() const { return pane().kind; }
    QString path() const { return pane().path; }
    bool needsProject() const { return pane().needsProject(); }

    /// Shows another pane, and keeps this one for Back.
    void visit(const TabPane &pane);
    Q_INVOKABLE void visit(TabPaneEnum::Kind kind, const QString &path = {}) { visit({kind, path}); }
    /// One step through the history of the page, or of the panes.
    Q_INVOKABLE void travel(bool back);
    /// Always true for a page: before its first one comes a launcher.
    bool canGoBack() const;
    bool canGoForward() const;
    /// Back and Forward belong to this tab, and not to the history of the chats.
    bool usesPaneHistory() const;
    void restore(const PaneHistory &history);

    /// Lets this new launcher stand in for a page, which it owns until Forward brings that back.
    void retainPage(WebTab *page);
    /// Null when it stands in for none.
    WebTab *forwardPage() const { return m_forwardPage; }
    bool retainsProjectPreview() const { return m_forwardPage && m_forwardPage->isProjectPreview(); }

    /// What is typed into the launcher.
    QString search() const { return m_search; }
    void setSearch(const QString &text) { m_search = text; }

    /// A launcher that nobody has used.
    bool isUntouched() const;
    /// It leaves the pane with the chat. Web pages and empty launchers stay.
    bool belongsToChat() const;

    /// The name of the command that reloads. Empty when there is nothing to reload.
    QString reloadTitle() const;
    Q_INVOKABLE void reloadContent();

signals:
    void paneChanged();
    void historyChanged();
    void searchChanged();
    /// The folder, the document or the changes are to be read again.
    void refreshRequested();
    /// Back was pressed on the first page.
    void launcherWanted();
    /// Forward was pressed on a launcher that stands in for a page.
    void forwardPageWanted();

private:
    void announcePane();

    const QUuid m_id = QUuid::createUuid();
    const QString m_site;
    const QPointer<WebTab> m_opener;
    bool m_isFilePreview = false;
    PaneHistory m_history;
    QPointer<WebTab> m_forwardPage;
    Q_OBJECT_BINDABLE_PROPERTY(WebTab, QString, m_search, &WebTab::searchChanged)
    TabPage m_page;
    TabReview m_review;
    ShownFiles m_shownFiles;
    SideChatSession *const m_sideChat;
};
