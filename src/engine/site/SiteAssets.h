#pragma once

#include "engine/site/SiteRefresh.h"
#include "platform/WebSite.h"

/// Serves one site to one page, and remembers what it has served so that SiteRefresh can tell what has changed.
class SiteAssets final : public WebSite
{
public:
    /// The root is the folder of the site's entry page.
    explicit SiteAssets(const QString &root) : m_folder(root) {}

    const SiteFolder &folder() const { return m_folder; }
    std::optional<SiteRoute> route(const QUrl &address) const { return m_folder.route(address); }
    const ServedFiles &served() const { return m_served; }
    /// The files served since the last page, that page included, as sorted absolute paths.
    QStringList servedFiles() const;

    std::optional<Resource> serve(const QUrl &address) override;

    /// Takes note of files that were written again with the same bytes.
    void acknowledgeUnchanged(const QHash<QString, FileRevision> &revisions);
    /// Takes note of an edit that was made in the living page.
    void acknowledgeInline(const InlineEdit &edit);

private:
    bool hasRoom() const;
    void record(const QString &path, const FileRevision &revision, const Resource &resource);

    SiteFolder m_folder;
    ServedFiles m_served;
};
