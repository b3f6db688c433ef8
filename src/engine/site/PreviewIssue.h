#pragma once

#include <QUrl>

#include <optional>

class SiteAssets;

/// What is wrong with the page that a preview shows.
struct PreviewIssue
{
    QString summary;
    /// "js/app.js · line 12".
    QString location;

    /// The path of a preview's address without its first slash, if it is fit to be shown and sent.
    static std::optional<QString> path(const QUrl &address);

    /// An error in the script or page at this address, if the preview has served it. Line 0 is unknown.
    static std::optional<PreviewIssue> scriptError(const SiteAssets &assets, const QUrl &source, int line);
    /// The first by name of the scripts and style sheets that the page asked for in vain.
    static std::optional<PreviewIssue> missingFile(const SiteAssets &assets);

    bool operator==(const PreviewIssue &) const = default;
};
