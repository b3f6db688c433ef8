/*
 * Turns the tabs beside a chat into places relative to the project root, and such places back into
 * panes. capture() asks Place::of() what can be stored of a pane. Entry::restore() goes the other
 * way through Place::pane(), which looks for folders and documents on the disk again. What has no
 * place, or can't be found any more, is dropped, so a stack can come back shorter. The order stays
 * the same throughout, with the nearest pane last.
 */
#include "engine/tabs/ProjectTabs.h"

#include "base/JsonReader.h"
#include "engine/files/ProjectFileSearch.h"
#include "platform/lookBriefly.h"
#include "platform/Paths.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

QJsonObject ProjectTabs::Place::toJson() const
{
    QJsonObject payload;
    if (kind == folder || kind == document)
        payload[u"_0"_s] = path;
    return {{textOf(kind), payload}};
}

ProjectTabs::Place ProjectTabs::Place::fromJson(const QJsonObject &json)
{
    // All four names are tried, so that {} and {"files":{},"changes":{}} are both refused. Other
    // names are ignored.
    QList<Place> places;
    for (const Kind kind : {files, changes, folder, document}) {
        const QJsonValue payload = json[QLatin1StringView(textOf(kind))];
        if (payload.isUndefined())
            continue;
        if ((kind == folder || kind == document) && !payload[u"_0"_s].isString())
            throw JsonError(" has no path");
        places.append({kind, payload[u"_0"_s].toString()});
    }
    if (places.size() != 1)
        throw JsonError(" is not exactly one place");
    return places.first();
}

std::optional<ProjectTabs::Place> ProjectTabs::Place::of(const TabPane &pane, const QString &root)
{
    // The root itself is stored as an empty path, where relativeFilePath() would give ".".
    const auto below = [&](Kind kind) -> std::optional<Place> {
        if (!Paths::isInside(pane.path, root))
            return {};
        return Place{kind, pane.path == root ? QString() : QDir(root).relativeFilePath(pane.path)};
    };
    switch (pane.kind) {
    case TabPane::files:
        return Place{files};
    case TabPane::changes:
        return Place{changes};
    case TabPane::directory:
        return below(folder);
    case TabPane::document:
        return below(document);
    case TabPane::start:
    case TabPane::page:
    case TabPane::sideChat:
        break;
    }
    return {};
}

// Only the newest panes are kept, whether they have a place or not, so that the library does not grow with each look.
static QList<ProjectTabs::Place> placesOf(const QList<TabPane> &stack, const QString &root)
{
    // Of 20 panes the first four are dropped. If five of the other 16 are web pages, eleven places
    // remain. The minimum is needed because last() must not be asked for more than the list holds.
    QList<ProjectTabs::Place> places;
    for (const TabPane &pane : stack.last(std::min<qsizetype>(stack.size(), 16))) {
        if (const auto place = ProjectTabs::Place::of(pane, root))
            places.append(*place);
    }
    return places;
}

std::optional<ProjectTabs> ProjectTabs::capture(const QList<OpenTab> &tabs, const QString &root, bool isHidden)
{
    // The preview gets no entry, only its position: with the tabs Files, preview and Changes,
    // local holds two entries and previewSlot is 1. A preview alone is not kept, unless the pane
    // is hidden.
    ProjectTabs captured{.local = {}, .previewSlot = {}, .hidden = isHidden};
    for (const auto &[history, isSelected, isSitePreview] : tabs) {
        if (isSitePreview)
            captured.previewSlot = int(captured.local.size());
        else if (const auto place = Place::of(history.pane, root))
            captured.local.append(
                {placesOf(history.backStack, root) << *place, placesOf(history.forwardStack, root), isSelected});
    }
    return captured.local.isEmpty() && !isHidden ? std::nullopt : std::optional(captured);
}

std::optional<QString> ProjectTabs::Place::find(const QString &root) const
{
    // QDir::filePath() returns an absolute path unchanged, which would lead out of the root.
    if (path.isEmpty() || path.startsWith(u'/') || path.contains(QChar::Null))
        return {};
    const QString place = QDir(root).filePath(path);
    const bool isThere = lookWithoutFreezing(root, [place, kind = kind] {
        const QFileInfo info(place);
        return kind == folder ? info.isDir() : kind == document && info.isFile();
    });
    return isThere && ProjectFileSearch(root).allowed(place) ? std::optional(place) : std::nullopt;
}

std::optional<TabPane> ProjectTabs::Place::pane(const QString &root) const
{
    if (kind == files || kind == changes)
        return TabPane{kind == files ? TabPane::files : TabPane::changes};
    const std::optional<QString> found = find(root);
    if (!found)
        return {};
    return TabPane{kind == folder ? TabPane::directory : TabPane::document, *found};
}

static QList<TabPane> panesOf(const QList<ProjectTabs::Place> &places, const QString &root)
{
    QList<TabPane> panes;
    for (const ProjectTabs::Place &place : places) {
        if (const auto pane = place.pane(root))
            panes.append(*pane);
    }
    return panes;
}

std::optional<PaneHistory> ProjectTabs::Entry::restore(const QString &root) const
{
    // From the history Files, docs, src/a.cpp with docs gone, the tab shows src/a.cpp, and Back
    // leads to Files and then to the launcher. If src/a.cpp is gone as well, the tab shows Files.
    QList<TabPane> panes = panesOf(history, root);
    if (panes.isEmpty())
        return {};
    const TabPane shown = panes.takeLast();
    panes.prepend({TabPane::start});
    return PaneHistory{shown, panes, panesOf(forward, root)};
}
