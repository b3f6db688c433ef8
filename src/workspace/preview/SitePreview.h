#pragma once

#include "engine/site/SiteFolder.h"
#include "workspace/tabs/RightPane.h"

/// The project's site in the tabs beside the chat: which page it begins with (FindSite.cpp), when and where it shows
/// (ShowSite.cpp), and the ways between a file and its page (PageAndSource.cpp).
class SitePreview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool hasSite READ hasSite NOTIFY hasSiteChanged)

public:
    SitePreview(Core &core, RightPane &pane);

    /// Looks for the project's site and shows it, or says that there is none.
    Q_INVOKABLE void showSitePreview();
    /// Previews the site when this file, saved by the running turn, is its entry. The path is relative to the project.
    void previewSavedHomepage(const QString &savedFile);
    /// Shows what the chat has led to: its site as the user has left it, or the file that was changed last.
    Q_INVOKABLE void showResult(bool preview);
    /// The chat on the screen knows its site.
    bool hasSite() const;

    /// Turns the selected launcher into the preview of the site, or into an empty page when there is no site.
    Q_INVOKABLE void openPage(WebTab *launcher);
    /// Shows the file of the selected document as a page, or the page that uses it.
    Q_INVOKABLE void previewDocument(WebTab *document);
    /// The open preview that has loaded this file. Null when there is none.
    WebTab *previewUsingAsset(const QString &file, WebTab *asking) const;
    /// Shows the page of the selected preview as a text. The project source of a built React app is its first script.
    Q_INVOKABLE void openPageSource(WebTab *preview, bool preferProjectSource);

signals:
    void hasSiteChanged();
    /// The user has asked for the preview of a project without having chosen one.
    void folderWanted();

private:
    struct SiteSearch;

    void follow(WebTab *tab);
    void noteSelection();
    void noteClosed(WebTab *closed);
    void showChatSite();
    void renewSiteVersion() { m_siteVersion = QUuid::createUuid(); }

    void previewAnswer(const QUuid &answeredChat);
    bool welcomesPreview() const;
    void findSite(const DraftID &context, bool manual);
    Task<> searchForSite(SiteSearch search);
    Task<> findMentionedSite();
    Task<> previewRecentPage(QPointer<WebTab> launcher);
    void rememberSite(const QString &entry, const QUuid &chat);

    std::optional<QString> siteEntry() const;
    QList<WebTab *> projectPreviews() const;
    void showSite(const QString &site, bool activate, const QString &page = {});
    void replacePreviews(const QString &site, bool activate, const QString &page);
    void reopen();
    bool closeStalePreviews();
    void showLastPreview();
    void showLastChange();
    void rememberPage();

    void restorePage(WebTab *launcher);
    void previewFile(const QString &file, WebTab *opener);
    void openLinkedTab(const QUrl &url, WebTab *opener);
    bool isProjectFile(const QString &file);

    Core &m_core;
    RightPane &m_pane;
    /// Renewed when a search for a site that is still running must not show its result.
    QUuid m_siteVersion;
    /// The turn during which the user has closed the preview.
    QUuid m_dismissedPreviewRun;
    /// The tab with a site that was selected last.
    QPointer<WebTab> m_lastLocalPreview;
    Scope m_work;
};
