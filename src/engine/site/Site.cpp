/*
 * Finds the HTML page that stands for a project and judges whether a page needs a build before it
 * can be shown. entry() tries a preferred page and then the usual places, savedHomepage() tests a
 * stored choice against that, and recent() starts from the latest edited page and climbs to an
 * index page. The candidates are checked by canonical path, so a link can't lead out of the
 * project. valid() and builtEntry() do their looking through lookWithoutFreezing(); their static
 * counterparts do the work itself and call each other directly.
 */
#include "engine/site/Site.h"

#include "base/NaturalOrder.h"
#include "platform/lookBriefly.h"
#include "platform/Paths.h"
#include "platform/walkFolder.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include <algorithm>
#include <functional>

using namespace Qt::StringLiterals;

// What comes later in a page has no influence on whether it needs a build.
static constexpr qint64 bytesToJudge = 128'000;
static constexpr int mostItems = 2'500;
static constexpr int mostDepth = 4;
static constexpr int mostHomepageParts = 6;

static const QStringList buildFolders{u"dist"_s, u"build"_s, u"out"_s};
static const QStringList skippedFolders{u"node_modules"_s, u"vendor"_s, u"Pods"_s, u"coverage"_s, u"DerivedData"_s};

bool Site::isPage(const QString &path)
{
    const QString ending = QFileInfo(path).suffix().toLower();
    return ending == u"html" || ending == u"htm";
}

static bool isValid(const QString &file, const QString &folder)
{
    const QString path = Paths::canonical(file), root = Paths::canonical(folder);
    // The folder itself is no page. Both paths are canonical, so a link that points out of the
    // folder fails here.
    if (path == root || !Paths::isInside(path, root))
        return false;
    // Only the parts below the folder are tested for a leading dot: a project in
    // "/home/a/.work/site" can still have a valid index.html.
    const QStringList parts = QDir(root).relativeFilePath(path).split(u'/');
    const QFileInfo info(path);
    return std::ranges::none_of(parts, [](const QString &part) { return part.startsWith(u'.'); }) && info.isFile() &&
           info.size() <= Site::mostBytes;
}

bool Site::valid(const QString &file, const QString &folder)
{
    return lookWithoutFreezing(folder, [file, folder] { return isValid(file, folder); });
}

// A scan instead of the pattern "<!--.*?-->", which takes minutes for a page full of open comments.
static QString withoutComments(const QString &page)
{
    QString text;
    qsizetype copied = 0;
    for (;;) {
        const qsizetype start = page.indexOf(u"<!--"_s, copied);
        // In "a<!--b-->c" the comment starts at 1 and its end is searched from 5 and found at 6,
        // so copying goes on at 9 and gives "ac".
        const qsizetype end = start < 0 ? -1 : page.indexOf(u"-->"_s, start + 4);
        // A comment that is never closed stays in the text with all that follows it.
        if (end < 0)
            return text + page.mid(copied);
        text += QStringView(page).mid(copied, start - copied);
        copied = end + 3;
    }
}

// The address is cut out first and judged then. One pattern for both would read it again for each ".ts?" in it.
static bool loadsUnbuiltScript(const QString &tag)
{
    static constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
    static const QRegularExpression script(u"<script\\b"_s, anyCase);
    // Matches up to the opening quote only. The lookahead captures the address without consuming
    // it, and the possessive "*+" never gives characters back for another try.
    static const QRegularExpression source(uR"(\ssrc\s*=\s*["'](?=([^"']*+)["']))"_s, anyCase);
    // "/src/main.tsx" and "a.ts?v=1" match, "a.tsv" and "main.js" don't. Vite's client must be the
    // whole address.
    static const QRegularExpression unbuilt(uR"(.\.(?:tsx?|jsx)(?:[?#]|\z)|\A/@vite/client\z)"_s, anyCase);

    const QRegularExpressionMatch start = script.match(tag);
    if (!start.hasMatch())
        return false;
    // Searches behind "<script" only, so a src attribute before it in the same piece doesn't
    // count.
    for (const QRegularExpressionMatch &address : source.globalMatch(tag, start.capturedEnd())) {
        if (address.captured(1).contains(unbuilt))
            return true;
    }
    return false;
}

bool Site::requiresBuild(const QByteArray &page)
{
    const QString text = withoutComments(QString::fromUtf8(page.first(std::min(page.size(), bytesToJudge))));
    // A placeholder in the page templates of Create React App, which the build replaces.
    if (text.contains(u"%PUBLIC_URL%/"_s))
        return true;
    // Tag by tag, so that each is read once even when none is closed.
    return std::ranges::any_of(text.split(u'>'), loadsUnbuiltScript);
}

std::optional<QString> Site::entry(const QString &folder, const QString &preferred)
{
    const QDir root(folder);
    const QString page = root.filePath(preferred);
    // The preferred page gives way to its built counterpart: an index.html that loads
    // "/src/main.tsx" leads to dist/index.html if there is one.
    if (isPage(preferred) && valid(page, folder))
        return builtEntry(page, folder).value_or(page);
    // Build folders come before the project's own index.html, which may be only the source of the
    // built page.
    for (const QString &usual : {u"dist/index.html"_s, u"build/index.html"_s, u"out/index.html"_s, u"index.html"_s,
             u"index.htm"_s, u"public/index.html"_s, u"site/index.html"_s, u"web/index.html"_s}) {
        if (valid(root.filePath(usual), folder))
            return root.filePath(usual);
    }
    return std::nullopt;
}

static std::optional<QString> builtEntryOf(const QString &page, const QString &folder)
{
    const QFileInfo source(page);
    if (source.fileName().toLower() != u"index.html" || !isValid(page, folder))
        return std::nullopt;
    QDir base = source.dir();
    // The build folders lie beside "public" and not in it. If the project folder itself has that
    // name, going up would leave the project.
    if (base.dirName() == u"public" && Paths::canonical(base.path()) != Paths::canonical(folder))
        base.cdUp();
    // The first in the order dist, build, out wins. The page can't be its own built counterpart.
    const auto built = std::ranges::find_if(buildFolders, [&](const QString &name) {
        const QString candidate = base.filePath(name + u"/index.html"_s);
        return isValid(candidate, folder) && Paths::canonical(candidate) != Paths::canonical(page);
    });
    QFile file(page);
    // The page is read last, when a built one exists. One that runs without a build is kept even
    // beside a "dist" folder.
    if (built == buildFolders.cend() || !file.open(QFile::ReadOnly) || !Site::requiresBuild(file.read(bytesToJudge)))
        return std::nullopt;
    return base.filePath(*built + u"/index.html"_s);
}

std::optional<QString> Site::builtEntry(const QString &page, const QString &folder)
{
    return lookWithoutFreezing(folder, [page, folder] { return builtEntryOf(page, folder); });
}

std::optional<QString> Site::savedHomepage(const QString &pagePath, const QString &folder, const QString &preferred)
{
    const QStringList parts = pagePath.split(u'/');
    const QString name = parts.last().toLower();
    const bool isRefused = std::ranges::any_of(parts,
        [](const QString &part) { return part.isEmpty() || part.startsWith(u'.') || skippedFolders.contains(part); });
    const QString page = QDir(folder).filePath(pagePath);
    // The canonical path must equal the stored one below the folder, so a page reached through a
    // link is refused even when its target lies in the project.
    if ((name != u"index.html" && name != u"index.htm") || parts.size() > mostHomepageParts || isRefused ||
        !valid(page, folder) || Paths::canonical(page) != QDir(Paths::canonical(folder)).filePath(pagePath))
        return std::nullopt;
    // If the project has an entry page, the saved one counts only when it is that same file.
    if (const auto current = entry(folder, preferred))
        return Paths::isSame(*current, page) ? std::optional(page) : std::nullopt;
    // Otherwise it must lie directly in a build folder: "app/dist/index.html" is kept,
    // "docs/index.html" is not. The size is tested first because a bare "index.html" has no part
    // before the last.
    return parts.size() > 1 && buildFolders.contains(parts[parts.size() - 2]) ? std::optional(page) : std::nullopt;
}

// Calls visit(page) for the pages in a folder and the folders near it.
static void scan(const QString &folder, const std::function<void(const QString &page)> &visit)
{
    const QDir root(folder);
    walkFolder(folder, mostItems, [&](const FolderItem &item) {
        if (item.isFile && Site::isPage(item.name))
            visit(root.filePath(item.path));
        return item.depth <= mostDepth && !skippedFolders.contains(item.name);
    });
}

static bool wasEdited(const QString &page, const QDateTime &since)
{
    // An invalid time sets no limit, so every page counts as edited.
    return !since.isValid() || QFileInfo(page).lastModified() >= since;
}

// The index page that lies in the folder itself.
static std::optional<QString> indexPage(const QDir &directory, const QString &folder)
{
    for (const QString &name : {u"index.html"_s, u"index.htm"_s}) {
        const QString page = directory.filePath(name);
        // valid() allows a link to another page in the project. The comparison refuses it, because
        // the index page must lie here.
        if (Site::valid(page, folder) &&
            Paths::canonical(page) == QDir(Paths::canonical(directory.path())).filePath(name))
            return page;
    }
    return std::nullopt;
}

std::optional<QString> Site::recent(const QString &folder, const QDateTime &since, const QString &existing)
{
    QString best;
    QDateTime bestTime;
    scan(folder, [&](const QString &page) {
        const QDateTime time = QFileInfo(page).lastModified();
        // valid() comes last, so it is asked only for a page that would win. Of pages with the
        // same time the first one found stays.
        if (wasEdited(page, since) && (best.isEmpty() || time > bestTime) && valid(page, folder)) {
            best = page;
            bestTime = time;
        }
    });
    if (best.isEmpty())
        return std::nullopt;

    // An edited page is best seen from the index page above it: the topmost one that was edited too, else the topmost.
    const QString root = Paths::canonical(folder);
    std::optional<QString> fresh, latest;
    // Climbs from the page's folder up to and including the project folder.
    for (QDir directory = QFileInfo(best).dir(); Paths::isInside(Paths::canonical(directory.path()), root);) {
        if (const auto page = indexPage(directory, folder)) {
            const bool isShown = Paths::isSame(*page, existing);
            // The nearest index page that is shown already or lies in a build folder ends the
            // climb at once.
            if (isShown || buildFolders.contains(directory.dirName()))
                return page;
            // Overwritten on each level, so the topmost remains. For docs/a.html with
            // docs/index.html and index.html, neither edited, the result is index.html; if only
            // docs/index.html was edited, it is that one.
            latest = page;
            if (wasEdited(*page, since))
                fresh = page;
        }
        // There is no way up from a folder that has vanished meanwhile.
        if (Paths::canonical(directory.path()) == root || !directory.cdUp())
            break;
    }
    return fresh ? fresh : latest.value_or(best);
}

QStringList Site::pages(const QString &entry)
{
    const QFileInfo first(entry);
    const QDir folder(first.path());
    QStringList pages;
    scan(folder.path(), [&](const QString &page) {
        if (valid(page, folder.path()))
            pages.append(folder.relativeFilePath(page));
    });
    std::ranges::sort(pages, [&](const QString &page, const QString &other) {
        // The entry page comes first. Compared with itself it must give false, or the sort would
        // have no valid order. Only a page directly in the folder can equal the bare file name, so
        // "docs/index.html" is sorted like the others.
        if (page == first.fileName() || other == first.fileName())
            return page != other && page == first.fileName();
        return comesBefore(page, other);
    });
    return pages;
}
