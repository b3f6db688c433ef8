/*
 * Translates between addresses and the files of a served site, and keeps the state of the page on
 * screen. noteAddress() sets the route, and noteFinishedLoad() judges the page by that route and
 * by what was served, so the address has to be noted before the load is reported as finished.
 */
#include "workspace/tabs/TabSite.h"

#include "engine/site/Site.h"
#include "engine/tabs/WebAddress.h"

#include <QDir>

TabSite::TabSite(const QString &entry) : m_entry(entry), m_assets(QFileInfo(entry).path()) {}

bool TabSite::uses(const QString &file) const
{
    const auto isFile = [wanted = QDir::cleanPath(file)](
                            const QString &used) { return QDir::cleanPath(used) == wanted; };
    return std::ranges::any_of(previewFiles(), isFile);
}

QUrl TabSite::addressOfPage(const QString &path) const
{
    const std::optional<SiteRoute> route = m_assets.route(SiteFolder::address(path));
    return SiteFolder::address(route && route->path == path && route->isPage() ? path : entryName());
}

QUrl TabSite::servedAddress(const QUrl &address) const
{
    const std::optional<SiteRoute> route = m_assets.route(address);
    if (!route)
        return {};
    return route->directoryURL.isEmpty() ? address : route->directoryURL;
}

QUrl TabSite::servedAddressOfText(const QString &text) const
{
    // Two leading slashes introduce a host in a URL, so such text is no path within the site.
    if (text.isEmpty() || text.startsWith(u"//"))
        return {};
    // One leading slash is dropped, so "/about" and "about" give the same address.
    return servedAddress(QUrl(SiteFolder::address({}).toString() + text.sliced(text.startsWith(u'/') ? 1 : 0)));
}

QString TabSite::textOfAddress(const QUrl &address) const
{
    const QUrl shown = address.isEmpty() ? SiteFolder::address(entryName()) : address;
    return QString::fromLatin1(shown.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority));
}

bool TabSite::showsPage() const
{
    return Site::isPage(pagePath());
}

void TabSite::askToLeave(const QUrl &link)
{
    if (!asksToLeave())
        m_externalLink = WebAddress::ofLink(link).value_or(QUrl());
}

void TabSite::noteAddress(const QUrl &address)
{
    const std::optional<SiteRoute> route = m_assets.route(address);
    // The new route is stored before the signal goes out, so whoever reads pageFile() in response
    // gets the new file.
    if (std::exchange(m_route, route) != route)
        emit routeChanged();
}

void TabSite::noteScriptError(const QUrl &source, int line)
{
    if (const std::optional<PreviewIssue> error = PreviewIssue::scriptError(m_assets, source, line))
        m_issue = error;
}

void TabSite::noteFinishedLoad()
{
    const std::optional<QByteArray> &document = m_assets.served().document;
    // Without a route, pagePath() falls back to the entry and showsEntry() is true, hence the
    // separate test of m_route.
    const bool showsIndex = m_route && showsEntry() && entryName().toLower() == u"index.html";
    m_needsBuild = showsIndex && document && Site::requiresBuild(*document);
    // A missing file is reported only when nothing else explains the page: a needed build or an
    // issue already noted takes precedence.
    if (!needsBuild() && !issue())
        m_issue = PreviewIssue::missingFile(m_assets);
}
