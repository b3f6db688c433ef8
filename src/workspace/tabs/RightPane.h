#pragma once

#include "engine/turn/TurnContext.h"
#include "workspace/core/DraftID.h"
#include "workspace/tabs/Launcher.h"
#include "workspace/tabs/TabList.h"
#include "workspace/tabs/TabRows.h"

#include <QSet>

class SideChats;
struct Core;
struct ProjectTabs;
struct ThreadInfo;

/// The tabs beside the chat, and whether they are on the screen.
///
/// The tabs of a chat leave and return with it (ChatTabs.cpp). Whatever opens the pane first puts back the tabs that
/// are stored with the chat, because the next save stores what is open then.
///
/// The previews of the project's site among them are the work of SitePreview.
class RightPane : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isShown READ isShown NOTIFY shownChanged)
    Q_PROPERTY(bool expandedBrowser READ expandedBrowser WRITE setExpandedBrowser NOTIFY expandedBrowserChanged)
    Q_PROPERTY(WebTab *tab READ tab NOTIFY tabChanged)
    Q_PROPERTY(TabRows *rows READ rows CONSTANT)
    Q_PROPERTY(Launcher *launcher READ launcher CONSTANT)
    Q_PROPERTY(QString root READ root NOTIFY rootChanged)
    Q_PROPERTY(bool changesOpen READ changesOpen WRITE setChangesOpen NOTIFY changesOpenChanged)
    Q_PROPERTY(bool inspectorVisible READ inspectorVisible NOTIFY inspectorVisibleChanged)

public:
    RightPane(Core &core, SideChats &sideChats);

    /// The pane is on the screen.
    bool isShown() const { return m_isShown; }
    /// The chat has only its least width.
    bool expandedBrowser() const { return m_expandedBrowser; }
    void setExpandedBrowser(bool isExpanded) { m_expandedBrowser = isExpanded; }

    TabRows *rows() { return &m_rows; }
    Launcher *launcher() { return &m_launcher; }

    const TabList &tabs() const { return m_tabs; }
    TabList &tabs() { return m_tabs; }
    /// The selected tab. Null when there is none.
    WebTab *tab() const { return m_tabs.selected(); }
    /// The tab is selected, and the pane is on the screen.
    bool shows(const WebTab *tab) const { return isShown() && tab && tab == this->tab(); }
    /// The folder that the tabs work in. Empty while there is none, or it can't be used.
    QString root() const;
    bool isFolderUsable() const;

    /// The caller puts it into the list.
    WebTab *makeTab(const QString &site, WebTab *opener);
    void show();
    /// The same unasked: the automations stay in front, where the user may be writing a task.
    void appear();
    void bringUp(WebTab *tab);
    /// The user has hidden the pane for the chat on the screen.
    bool isDismissed() const;
    /// Makes tabs of what is stored with the chat, and selects one. False when there is nothing to show.
    bool restoreProjectTabs();

    /// Shows the pane, with a launcher if it has no tab. An address opens in a new tab.
    Q_INVOKABLE void openBrowser(const QUrl &url = {}, WebTab *opener = nullptr);
    /// Shows the pane with a new launcher.
    Q_INVOKABLE void newTab(WebTab *opener = nullptr);
    /// The same, and the launcher goes on to a pane.
    Q_INVOKABLE void openInNewTab(TabPaneEnum::Kind kind, const QString &path, WebTab *opener);
    /// Shows the pane, and lets the selected launcher go on to the files or the changes, else a new one.
    void showInLauncher(TabPane::Kind kind);
    /// Shows a file of the project as a text, in the tab that has it already or in a new one.
    void openDocument(const QString &file);
    /// Shows the pane, and puts the cursor where an address can be typed.
    Q_INVOKABLE void requestAddress();

    Q_INVOKABLE void select(WebTab *tab) { m_tabs.select(tab); }
    /// 1 for the next tab, -1 for the previous one, around the ends.
    Q_INVOKABLE void cycleTab(int offset);
    /// Closing the last one hides the pane.
    Q_INVOKABLE void closeTab(WebTab *tab);
    Q_INVOKABLE void closeOtherTabs(WebTab *kept);
    /// Puts a launcher in the place of the selected page, from which Forward leads back to it.
    Q_INVOKABLE void showLauncher(WebTab *page);

    /// Hidden in this way, the pane stays hidden for this chat until the user opens it.
    Q_INVOKABLE void toggleRightPane();
    void hide();

    /// Selects or opens the tab that shows the changes.
    WebTab *openChangesTab();
    /// The same, with this changed file of the working tree selected.
    Q_INVOKABLE void showChanges(const QString &path);
    /// The list of changes: floating while the pane is shown, else docked beside the chat.
    Q_INVOKABLE void toggleChanges();
    /// It floats.
    bool changesOpen() const { return m_changesOpen; }
    void setChangesOpen(bool isOpen) { m_changesOpen = isOpen; }
    /// It is wanted beside the chat.
    bool inspectorVisible() const;
    /// Beside a new chat it shows only when it was asked for there.
    void closeEmptyInspector();

    /// Keeps the tabs of the chat on the screen with it, before the user leaves it.
    void detachChatTabs();
    /// Puts back what belongs to the context on the screen.
    void restoreTabs();
    /// Drops what is kept for a chat that was deleted or has left its folder.
    void forgetChat(const QUuid &chat);

    /// The file that the pane shows, as a page or as a text.
    std::optional<TurnContext::Shown> shownFile() const;

signals:
    void shownChanged();
    void expandedBrowserChanged();
    void tabChanged();
    void rootChanged();
    void changesOpenChanged();
    void inspectorVisibleChanged();
    /// For the address field of a page, or the field of a launcher.
    void addressFocusRequested();

    // For the previews, which are made later.
    void tabMade(WebTab *tab);
    /// It is no longer in the list.
    void tabClosed(WebTab *tab);
    /// The tabs of a chat leave or return.
    void chatTabsMoving();
    /// A preview that was selected has gone stale while its chat was away.
    void previewLost();
    /// The chat on the screen has no tabs to come back.
    void nothingRestored();
    /// The user has opened the pane, and nothing was kept for it.
    void openedEmpty();

private:
    /// The tabs that have left the pane with their context.
    struct SavedTabs
    {
        struct Page
        {
            /// Its index among all tabs that were open.
            qsizetype offset;
            WebTab *tab;
        };

        DraftID context;
        bool visible = false;
        /// False when the chat's stored tabs were still waiting for their folder, and so are not among these.
        bool isComplete = true;
        QList<Page> pages;
        /// May be one that has stayed.
        QPointer<WebTab> selected;
    };

    void appendLauncher(WebTab *opener);
    void noteSelection();
    void dismissRightPane();

    void keepTabsWithChats();
    std::optional<ProjectTabs> projectTabs(const ThreadInfo &chat) const;
    void storeProjectTabs(const std::optional<ProjectTabs> &tabs);
    bool restoreSavedTabs(SavedTabs saved, bool mayShow);
    bool dropStalePreviews(SavedTabs &saved) const;
    void forgetSavedTabs(const std::function<bool(const DraftID &)> &isMeant);

    Core &m_core;
    SideChats &m_sideChats;
    TabList m_tabs;
    TabRows m_rows;
    Launcher m_launcher;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(RightPane, bool, m_isShown, false, &RightPane::shownChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(RightPane, bool, m_expandedBrowser, false, &RightPane::expandedBrowserChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(RightPane, bool, m_changesOpen, false, &RightPane::changesOpenChanged)
    bool m_inspector = false;
    bool m_showEmptyInspector = false;

    /// The chats whose pane the user has hidden.
    QSet<QUuid> m_hiddenPanes;
    /// Of the contexts that were left last, the oldest first.
    QList<SavedTabs> m_recentTabs;
    /// The tabs of the context on the screen are not in the pane: they wait for its folder.
    bool m_isRestoreDue = false;
};
