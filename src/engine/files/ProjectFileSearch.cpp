#include "engine/files/ProjectFileSearch.h"

#include "base/NaturalOrder.h"
#include "base/Problem.h"
#include "engine/files/SecretNames.h"
#include "platform/openInside.h"
#include "platform/Paths.h"
#include "platform/walkFolder.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>
#include <QStringDecoder>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qint64 mostBytes = 2'097'152;
static constexpr int mostItems = 5'000;
static constexpr int mostDepth = 12;
static constexpr int mostMatches = 12;

ProjectFileSearch::ProjectFileSearch(const QString &root) : m_root(QDir::cleanPath(root)) {}

bool ProjectFileSearch::allowsName(const QString &name)
{
    static const QSet<QString> ignored{
        u"node_modules"_s, u"vendor"_s, u"pods"_s, u"coverage"_s, u"deriveddata"_s, u"__pycache__"_s, u"venv"_s};
    return !name.startsWith(u'.') && !ignored.contains(name.toLower()) && !SecretNames::isHidden(name);
}

// Without ".." in it. Empty for the root itself and for what lies elsewhere.
QString ProjectFileSearch::relativePath(const QString &file) const
{
    const QString path = QDir::cleanPath(file);
    const bool isBelow = path != m_root && QDir::isAbsolutePath(path) && Paths::isInside(path, m_root);
    return isBelow ? QDir(m_root).relativeFilePath(path) : QString();
}

bool ProjectFileSearch::allowed(const QString &file) const
{
    const QString path = relativePath(file);
    if (path.isEmpty())
        return QDir::cleanPath(file) == m_root;
    return std::ranges::all_of(path.split(u'/'), &ProjectFileSearch::allowsName) &&
           Paths::canonical(file) == QDir(Paths::canonical(m_root)).filePath(path);
}

QString ProjectFileSearch::read(const QString &file) const
{
    const QString path = relativePath(file);
    // Qt can list such a file, but not name it.
    if (path.contains(QChar::ReplacementCharacter) && !QFileInfo::exists(file))
        throw Problem(u"This file can’t be opened, because its name is not in UTF-8."_s);
    if (path.isEmpty() || !allowed(file) || !QFileInfo(file).isFile())
        throw Problem(u"This file is unavailable."_s);
    const QByteArray bytes = openInside(m_root, path)->read(mostBytes + 1);
    if (bytes.size() > mostBytes)
        throw Problem(u"This file exceeds the 2 MB preview limit."_s);
    if (const std::optional<QString> text = asText(bytes))
        return *text;
    throw Problem(u"Text preview unavailable for this file."_s);
}

std::optional<QString> ProjectFileSearch::asText(const QByteArray &bytes)
{
    // A byte order mark stays, because a file's digest counts it.
    QStringDecoder utf8(
        QStringDecoder::Utf8, QStringDecoder::Flag::Stateless | QStringDecoder::Flag::ConvertInitialBom);
    const QString text = utf8(bytes);
    if (bytes.contains('\0') || utf8.hasError())
        return std::nullopt;
    return text;
}

QList<ProjectEntry> ProjectFileSearch::entries(const QString &folder, bool recursive) const
{
    QList<ProjectEntry> entries;
    if (!allowed(folder))
        return entries;
    const QDir directory(QDir::cleanPath(folder));
    walkFolder(directory.path(), mostItems, [&](const FolderItem &item) {
        if (!allowsName(item.name))
            return false;
        if (item.isFile || (item.isFolder && !recursive))
            entries.append({directory.filePath(item.path), item.isFolder});
        return recursive && item.depth < mostDepth;
    });
    return entries;
}

bool ProjectFileSearch::comesBefore(const ProjectEntry &entry, const ProjectEntry &other)
{
    if (entry.isFolder != other.isFolder)
        return entry.isFolder;
    return ::comesBefore(QFileInfo(entry.path).fileName(), QFileInfo(other.path).fileName());
}

QStringList ProjectFileSearch::matches(const QString &query) const
{
    const QString wanted = query.trimmed();
    if (wanted.isEmpty())
        return {};
    QStringList byName, byFolder;
    for (const ProjectEntry &entry : entries(m_root, true)) {
        if (QFileInfo(entry.path).fileName().contains(wanted, Qt::CaseInsensitive))
            byName.append(entry.path);
        else if (relativePath(entry.path).contains(wanted, Qt::CaseInsensitive))
            byFolder.append(entry.path);
    }
    byName.sort();
    byFolder.sort();
    return (byName + byFolder).first(std::min<qsizetype>(byName.size() + byFolder.size(), mostMatches));
}
