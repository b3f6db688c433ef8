/*
 * Turns script errors and missing files of a preview into a short summary with a location. Both
 * ways lead through path(), which drops addresses that are not of the preview or not fit to be
 * shown.
 */
#include "engine/site/PreviewIssue.h"

#include "base/Characters.h"
#include "engine/site/SiteAssets.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostPathCharacters = 500;

std::optional<QString> PreviewIssue::path(const QUrl &address)
{
    // Decoded before it is judged, so "/%2Egit" is refused like "/.git". "/js/app.js" gives
    // "js/app.js", and "/" alone gives nothing.
    const QString path = address.path(QUrl::FullyDecoded);
    if (!SiteFolder::isPreviewAddress(address) || path.size() < 2 ||
        Characters::areMoreThan(mostPathCharacters, path) || path.contains(u"/."_s) || Characters::hasHidden(path))
        return std::nullopt;
    return path.sliced(1);
}

std::optional<PreviewIssue> PreviewIssue::scriptError(const SiteAssets &assets, const QUrl &source, int line)
{
    // A page may have been opened as "/" or "/about".
    const std::optional<SiteRoute> route = assets.route(source);
    if (!route || !assets.served().loaded.contains(route->path) || !path(SiteFolder::address(route->path)))
        return std::nullopt;
    const QString place = line > 0 ? u" · line %1"_s.arg(line) : QString();
    return PreviewIssue{u"JavaScript error"_s, route->path + place};
}

std::optional<PreviewIssue> PreviewIssue::missingFile(const SiteAssets &assets)
{
    QStringList paths;
    for (const QUrl &address : assets.served().missing) {
        const QByteArray type = SiteFolder::typeOf(address.fileName());
        const std::optional<QString> name = path(address);
        // Images and other missing files are no issue here.
        if (name && (type == "text/css" || type == "text/javascript"))
            paths.append(*name);
    }
    if (paths.isEmpty())
        return std::nullopt;
    // The smallest path makes the choice independent of the order of the requests. min() needs a
    // nonempty list, which the return above ensures.
    return PreviewIssue{u"Missing preview file"_s, std::ranges::min(paths)};
}
