#include "workspace/tabs/RightPane.h"

#include "engine/preview/ReactPreview.h"
#include "engine/site/Site.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"

#include <QDir>

using namespace Qt::StringLiterals;

void RightPane::openPage(WebTab *launcher)
{
    if (!launcher || launcher != tab())
        return;
    const bool isUsable = m_core.project.hasFolder() && m_core.guard.resolveSavedProject();
    const std::optional<QString> entry = isUsable ? siteEntry() : std::nullopt;
    if (!entry)
        return launcher->visit(TabPane::page);

    if (m_tabs.first(&WebTab::isProjectPreview) || m_tabs.first(&WebTab::retainsProjectPreview)) {
        showSite(*entry, true);
        return closeTab(launcher);
    }
    const ThreadInfo *chat = m_core.library.currentChat();
    WebTab *preview = makeTab(*entry, launcher->opener());
    preview->page()->loadSite(chat ? chat->previewPage : QString());
    m_tabs.replace(launcher, preview);
}

void RightPane::restorePage(WebTab *launcher)
{
    WebTab *page = launcher->forwardPage();
    if (launcher != tab())
        return;
    if (WebTab *other = m_tabs.first(&WebTab::isProjectPreview); other && page->isProjectPreview()) {
        m_tabs.select(other);
        closeTab(launcher);
    } else if (page->site().isEmpty() || isProjectFile(page->pageFile())) {
        m_tabs.replace(launcher, page);
    } else {
        m_core.window.warn(u"This preview is no longer available"_s);
    }
}

bool RightPane::isProjectFile(const QString &file)
{
    return m_core.project.hasFolder() && m_core.guard.verifyCurrentProject() && Site::valid(file, root());
}

void RightPane::previewDocument(WebTab *document)
{
    if (!document || document != tab() || document->kind() != TabPane::document || !isProjectFile(document->path()))
        return;
    const QString file = document->path();
    if (Site::isPage(file))
        previewFile(Site::builtEntry(file, root()).value_or(file), document);
    else if (WebTab *user = previewUsingAsset(file, document))
        m_tabs.select(user);
    else if (const auto react = ReactPreview::of(root()); react && react->includes(file))
        previewFile(react->page(), document);
    else
        m_core.window.warn(u"No matching preview found"_s);
}

void RightPane::previewFile(const QString &file, WebTab *opener)
{
    if (WebTab *open = m_tabs.first([&](const WebTab *tab) { return Paths::isSame(tab->pageFile(), file); }))
        return m_tabs.select(open);

    const std::optional<QString> entry = siteEntry();
    const QString site = entry && Site::valid(file, QFileInfo(*entry).path()) ? *entry : file;
    WebTab *preview = makeTab(site, opener);
    preview->setFilePreview(!entry || !Paths::isSame(file, *entry) || m_tabs.first(&WebTab::isProjectPreview));
    preview->page()->loadSite(Paths::relative(file, QFileInfo(site).path()));
    m_tabs.append(preview);
    m_tabs.select(preview);
}

WebTab *RightPane::previewUsingAsset(const QString &file, WebTab *asking) const
{
    const auto usesFile = [&](const WebTab *tab) {
        return m_tabs.contains(tab) && tab->page()->site() && tab->page()->site()->uses(file);
    };
    for (WebTab *preferred : {m_lastLocalPreview.get(), asking->opener()}) {
        if (usesFile(preferred))
            return preferred;
    }
    return m_tabs.first(usesFile);
}

void RightPane::openPageSource(WebTab *preview, bool preferProjectSource)
{
    if (!preview || preview != tab() || !Site::isPage(preview->pageFile()) || !isProjectFile(preview->pageFile()))
        return;
    QString source = preview->pageFile();
    const std::optional<ReactPreview> react = preferProjectSource ? ReactPreview::of(root()) : std::nullopt;
    if (react && Paths::isSame(react->page(), source))
        source = react->entry();
    // Through the folder as the user knows it, so that the tab is named and stored like any other of its files.
    openDocument(QDir(root()).filePath(Paths::relative(source, root())));
}

/// A file of the opener's site gets a preview like the opener, and a web address an ordinary tab.
void RightPane::openLinkedTab(const QUrl &url, WebTab *opener)
{
    if (!SiteFolder::isPreviewAddress(url))
        return openBrowser(url, opener);
    WebTab *linked = makeTab(opener->site(), opener);
    linked->setFilePreview(opener->isFilePreview());
    linked->page()->loadInSite(url);
    m_tabs.append(linked);
    m_tabs.select(linked);
}
