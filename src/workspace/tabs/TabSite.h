#pragma once

#include "engine/site/PreviewIssue.h"
#include "engine/site/SiteAssets.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

/// The site that a tab previews: which of its files is shown, and what is wrong with it. Its TabPage keeps it informed.
class TabSite : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString entry READ entry CONSTANT)
    Q_PROPERTY(QString pageFile READ pageFile NOTIFY routeChanged)
    Q_PROPERTY(QString pagePath READ pagePath NOTIFY routeChanged)
    Q_PROPERTY(bool showsPage READ showsPage NOTIFY routeChanged)
    Q_PROPERTY(bool needsBuild READ needsBuild NOTIFY needsBuildChanged)
    Q_PROPERTY(QString issueSummary READ issueSummary NOTIFY issueChanged)
    Q_PROPERTY(QString issueLocation READ issueLocation NOTIFY issueChanged)
    Q_PROPERTY(bool asksToLeave READ asksToLeave NOTIFY externalLinkChanged)
    Q_PROPERTY(QString externalAddress READ externalAddress NOTIFY externalLinkChanged)

public:
    explicit TabSite(const QString &entry);

    /// The file that the site begins with. Its folder is what is served.
    QString entry() const { return m_entry; }
    SiteAssets &assets() { return m_assets; }
    /// The entry, then the files that were served to the page that is shown.
    QStringList previewFiles() const { return QStringList{m_entry} + m_assets.servedFiles(); }
    bool uses(const QString &file) const;

    /// Of a page path as a route has it. For anything else, the address of the entry.
    QUrl addressOfPage(const QString &path) const;
    /// The address itself, or with a slash for a folder. Empty when nothing is served there.
    QUrl servedAddress(const QUrl &address) const;
    /// The same for what is typed into the address field, such as "about?lang=en".
    QUrl servedAddressOfText(const QString &text) const;
    /// What the address field shows for an address: neither scheme nor host.
    QString textOfAddress(const QUrl &address) const;

    /// Of the address that is shown. std::nullopt before the first, and when nothing is served there.
    const std::optional<SiteRoute> &previewRoute() const { return m_route; }
    /// The file that is shown. Without a route, the entry.
    QString pageFile() const { return m_route ? m_route->file : m_entry; }
    /// The same file relative to the site's folder.
    QString pagePath() const { return m_route ? m_route->path : entryName(); }
    bool showsEntry() const { return pagePath() == entryName(); }
    /// It is HTML, and not a picture or a script that was opened as a page.
    bool showsPage() const;

    /// The entry is a source that works only after a build.
    bool needsBuild() const { return m_needsBuild; }

    /// It lasts until the next load begins.
    std::optional<PreviewIssue> issue() const { return m_issue; }
    /// Empty without an issue.
    QString issueSummary() const { return issue().value_or(PreviewIssue()).summary; }
    QString issueLocation() const { return issue().value_or(PreviewIssue()).location; }
    Q_INVOKABLE void dismissIssue() { m_issue = std::nullopt; }

    /// A link out of the project, about which the user is being asked. Empty when there is none.
    QUrl externalLink() const { return m_externalLink; }
    bool asksToLeave() const { return !externalLink().isEmpty(); }
    /// The link encoded, so that no letter that looks like another can mislead.
    QString externalAddress() const { return externalLink().toString(QUrl::FullyEncoded); }
    /// Does nothing while the user is being asked, or for what is no web address.
    void askToLeave(const QUrl &link);
    Q_INVOKABLE void dismissExternalLink() { m_externalLink = QUrl(); }

    void noteAddress(const QUrl &address);
    void noteScriptError(const QUrl &source, int line);
    void noteFinishedLoad();

signals:
    void routeChanged();
    void needsBuildChanged();
    void issueChanged();
    void externalLinkChanged();

private:
    QString entryName() const { return m_entry.section(u'/', -1); }

    const QString m_entry;
    SiteAssets m_assets;
    std::optional<SiteRoute> m_route;
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(TabSite, bool, m_needsBuild, false, &TabSite::needsBuildChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabSite, std::optional<PreviewIssue>, m_issue, &TabSite::issueChanged)
    Q_OBJECT_BINDABLE_PROPERTY(TabSite, QUrl, m_externalLink, &TabSite::externalLinkChanged)
};
