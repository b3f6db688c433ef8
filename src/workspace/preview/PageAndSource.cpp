#include "workspace/preview/SitePreview.h"

#include "engine/preview/ReactPreview.h"
#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"

#include <QDir>

using namespace Qt::StringLiterals;

void SitePreview::openPage(WebTab *launcher)
{
    if (!launcher || launcher != m_pane.tab())
        return;
    const bool isUsable = m_core.project.hasFolder() && m_core.guard.resolveSavedProject();
    const std::optional<QString> entry = isUsable ? siteEntry() : std::nullopt;
    if (!entry)
        return launcher->visit(TabPane::page);

    if (m_pane.tabs().first(&WebTab::isProjectPreview) || m_pane.tabs().first(&WebTab::retainsProjectPreview)) {
        showSite(*entry, true);
        return m_pane.closeTab(launcher);
    }
    const ThreadInfo *chat = m_core.library.currentChat();
    WebTab *preview = m_pane.makeTab(*entry, launcher->opener());
    preview->page()->loadSite(chat ? chat->previewPage : QString());
    m_pane.tabs().replace(launcher, preview);
}

void SitePreview::restorePage(WebTab *launcher)
{
    WebTab *page = launcher->forwardPage();
    if (launcher != m_pane.tab())
        return;
    if (WebTab *other = m_pane.tabs().first(&WebTab::isProjectPreview); other && page->isProjectPreview()) {
        m_pane.tabs().select(other);
        m_pane.closeTab(launcher);
    } else if (page->site().isEmpty() || isProjectFile(page->pageFile())) {
        m_pane.tabs().replace(launcher, page);
    } else {
        m_core.window.warn(u"This preview is no longer available"_s);
    }
}

bool SitePreview::isProjectFile(const QString &file)
{
    return m_core.project.hasFolder() && m_core.guard.verifyCurrentProject() && Site::valid(file, m_pane.root());
}

void SitePreview::previewDocument(WebTab *document)
{
    if (!document || document != m_pane.tab() || document->kind() != TabPane::document ||
        !isProjectFile(document->path()))
        return;
    const QString file = document->path();
    if (Site::isPage(file))
        previewFile(Site::builtEntry(file, m_pane.root()).value_or(file), document);
    else if (WebTab *user = previewUsingAsset(file, document))
        m_pane.tabs().select(user);
    else if (const auto react = ReactPreview::of(m_pane.root()); react && react->includes(file))
        previewFile(react->page(), document);
    else
        m_core.window.warn(u"No matching preview found"_s);
}

void SitePreview::previewFile(const QString &file, WebTab *opener)
{
    if (WebTab *open = m_pane.tabs().first([&](const WebTab *tab) { return Paths::isSame(tab->pageFile(), file); }))
        return m_pane.tabs().select(open);

    const std::optional<QString> entry = siteEntry();
    const QString site = entry && Site::valid(file, QFileInfo(*entry).path()) ? *entry : file;
    WebTab *preview = m_pane.makeTab(site, opener);
    preview->setFilePreview(!entry || !Paths::isSame(file, *entry) || m_pane.tabs().first(&WebTab::isProjectPreview));
    preview->page()->loadSite(Paths::relative(file, QFileInfo(site).path()));
    m_pane.tabs().append(preview);
    m_pane.tabs().select(preview);
}

WebTab *SitePreview::previewUsingAsset(const QString &file, WebTab *asking) const
{
    const auto usesFile = [&](const WebTab *tab) {
        return m_pane.tabs().contains(tab) && tab->page()->site() && tab->page()->site()->uses(file);
    };
    for (WebTab *preferred : {m_lastLocalPreview.get(), asking->opener()}) {
        if (usesFile(preferred))
            return preferred;
    }
    return m_pane.tabs().first(usesFile);
}

void SitePreview::openPageSource(WebTab *preview, bool preferProjectSource)
{
    if (!preview || preview != m_pane.tab() || !Site::isPage(preview->pageFile()) ||
        !isProjectFile(preview->pageFile()))
        return;
    QString source = preview->pageFile();
    const std::optional<ReactPreview> react = preferProjectSource ? ReactPreview::of(m_pane.root()) : std::nullopt;
    if (react && Paths::isSame(react->page(), source))
        source = react->entry();
    // Through the folder as the user knows it, so that the tab is named and stored like any other of its files.
    m_pane.openDocument(QDir(m_pane.root()).filePath(Paths::relative(source, m_pane.root())));
}

/// A file of the opener's site gets a preview like the opener, and a web address an ordinary tab.
void SitePreview::openLinkedTab(const QUrl &url, WebTab *opener)
{
    if (!SiteFolder::isPreviewAddress(url))
        return m_pane.openBrowser(url, opener);
    WebTab *linked = m_pane.makeTab(opener->site(), opener);
    linked->setFilePreview(opener->isFilePreview());
    linked->page()->loadInSite(url);
    m_pane.tabs().append(linked);
    m_pane.tabs().select(linked);
}
