#include "engine/preview/ReactPreview.h"

#include "base/Problem.h"
#include "engine/files/ProjectFileSearch.h"
#include "engine/site/Site.h"
#include "platform/lookBriefly.h"
#include "platform/Paths.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr int mostHints = 12;
static constexpr int mostModules = 40;

static const QString builtPage = u"dist/index.html"_s;
static const QString script = u"dist/app.js"_s;
static const QString style = u"dist/app.css"_s;
/// Left by the build, so that nobody's own "dist" is taken for a preview.
static const QString marker = u"dist/.brindlark-preview"_s;
static const QStringList entries{u"src/main.tsx"_s, u"src/main.jsx"_s};

static bool isProjectFile(const QString &root, const QString &path)
{
    const QString file = QDir(root).filePath(path);
    return Site::valid(file, root) && ProjectFileSearch(root).allowed(file);
}

static QString textOf(const QString &root, const QString &path)
{
    return lookWithoutFreezing(root, [root, path] {
        try {
            return ProjectFileSearch(root).read(QDir(root).filePath(path));
        } catch (const Problem &) {
            return QString();
        }
    });
}

static bool hasMarker(const QString &root)
{
    return lookWithoutFreezing(root, [root] {
        const QFileInfo file(QDir(root).filePath(marker));
        return file.isFile() && Paths::canonical(file.filePath()) == QDir(Paths::canonical(root)).filePath(marker);
    });
}

std::optional<ReactPreview> ReactPreview::of(const QString &root)
{
    if (!hasMarker(root) || !isProjectFile(root, builtPage) || !isProjectFile(root, script))
        return std::nullopt;
    const auto entry = std::ranges::find_if(entries, [&](const QString &path) { return isProjectFile(root, path); });
    if (entry == entries.cend())
        return std::nullopt;
    return ReactPreview(root, QDir(root).filePath(*entry));
}

QString ReactPreview::page() const
{
    return QDir(m_root).filePath(builtPage);
}

bool ReactPreview::isBundle(const QString &file) const
{
    return file == page() || file == QDir(m_root).filePath(script);
}

// The sources of a bundle: the build writes each one's path above its code, as "// src/App.tsx" or "/* src/App.css */".
static QStringList modulesIn(const QString &bundle, bool isStyle)
{
    QStringList modules;
    for (const QStringView line : QStringView(bundle).tokenize(u'\n')) {
        // In a script it may be indented. In a style sheet that would be a comment of the source itself.
        const QStringView comment = isStyle ? line : line.trimmed();
        if (!isStyle && comment.startsWith(u"// src/"_s))
            modules.append(comment.mid(3).toString());
        else if (isStyle && comment.startsWith(u"/* src/"_s) && comment.endsWith(u" */"_s))
            modules.append(comment.mid(3).chopped(3).toString());
    }
    return modules;
}

bool ReactPreview::includes(const QString &file) const
{
    if (!isProjectFile(m_root, file))
        return false;
    const QString path = Paths::relative(file, m_root);
    if (path == script || path == style || Paths::isSame(file, m_entry))
        return true;
    const bool isStyle = QFileInfo(path).suffix().toLower() == u"css";
    return path.startsWith(u"src/"_s) && modulesIn(textOf(m_root, isStyle ? style : script), isStyle).contains(path);
}

QStringList ReactPreview::sourceHints() const
{
    const QStringList modules = modulesIn(textOf(m_root, style), true).mid(0, mostModules) +
                                modulesIn(textOf(m_root, script), false).mid(0, mostModules);
    static const QStringList code{u"css"_s, u"js"_s, u"jsx"_s, u"ts"_s, u"tsx"_s};
    QStringList hints{u"src/"_s + QFileInfo(m_entry).fileName()};
    for (const QString &module : modules) {
        // The agent may have written the bundle, so its paths are judged like any other.
        const bool isPlain = code.contains(QFileInfo(module).suffix()) &&
                             std::ranges::all_of(module.split(u'/'), &ProjectFileSearch::allowsName);
        if (hints.size() < mostHints && isPlain && !hints.contains(module) && isProjectFile(m_root, module))
            hints.append(module);
    }
    return hints;
}

static bool canBeSeenWithoutABuild(const QString &root)
{
    const std::optional<QString> page = Site::entry(root);
    return page && !Site::requiresBuild(textOf(root, QDir(root).relativeFilePath(*page)).toUtf8());
}

static bool needsBuild(const QString &root, const QStringList &saved)
{
    const QDir folder(root);
    QStringList sources = saved;
    sources.removeIf([](const QString &path) { return !path.startsWith(u"src/"_s); });

    if (hasMarker(root) && Site::valid(folder.filePath(builtPage), root)) {
        const QDateTime built = QFileInfo(folder.filePath(marker)).lastModified();
        return std::ranges::any_of(sources, [&](const QString &path) {
            const QString file = folder.filePath(path);
            return Site::valid(file, root) && QFileInfo(file).lastModified() > built;
        });
    }
    if (folder.exists(u"dist"_s))
        return false;
    const auto entry = std::ranges::find_if(entries, [&](const QString &path) { return sources.contains(path); });
    return entry != entries.cend() && textOf(root, *entry).contains(u"react-dom"_s) && !canBeSeenWithoutABuild(root);
}

bool ReactPreview::isNeeded(const QString &root, const QStringList &saved)
{
    return lookWithoutFreezing(root, [root, saved] { return needsBuild(root, saved); });
}
