#include "platform/Paths.h"

#include "platform/lookBriefly.h"

#include <QDir>
#include <QFileInfo>

#include <climits>
#include <filesystem>

namespace fs = std::filesystem;

// Whoever writes to a link that leads to nothing makes a file there. In its target ".." counts from where a link before
// it leads, so the system resolves it.
static QString behindEmptyLink(const QString &path)
{
    static constexpr int mostLinks = 40;
    fs::path file = QFile::encodeName(path).toStdString();
    std::error_code failure;
    for (int count = 0; count < mostLinks; ++count) {
        const fs::path target = file.parent_path() / fs::read_symlink(file, failure);
        const fs::path folder = failure ? fs::path() : fs::canonical(target.parent_path(), failure);
        if (failure)
            break;
        file = folder / target.filename();
    }
    return QFile::decodeName(file.c_str());
}

QString Paths::canonical(const QString &path)
{
    const QString absolute = QDir::cleanPath(QDir::current().absoluteFilePath(path));
    // It can name nothing, and each missing part would cost another look at all before it.
    if (absolute.size() >= PATH_MAX)
        return absolute;
    const QString resolved =
        lookWithoutFreezing(absolute, [absolute] { return QFileInfo(absolute).canonicalFilePath(); });
    if (!resolved.isEmpty() || absolute == u"/")
        return resolved.isEmpty() ? absolute : resolved;
    const QString target = lookWithoutFreezing(absolute, [absolute] { return behindEmptyLink(absolute); });
    if (!target.isEmpty() && target != absolute)
        return target;
    const QFileInfo missing(absolute);
    return QDir(canonical(missing.path())).filePath(missing.fileName());
}

bool Paths::isInside(const QString &path, const QString &folder)
{
    return path == folder || path.startsWith(folder.endsWith(u'/') ? folder : folder + u'/');
}

bool Paths::isSame(const QString &one, const QString &other)
{
    return !one.isEmpty() && !other.isEmpty() && canonical(one) == canonical(other);
}

QString Paths::relative(const QString &file, const QString &folder)
{
    return QDir(canonical(folder)).relativeFilePath(canonical(file));
}

QString Paths::abbreviated(const QString &path)
{
    const QString home = QDir::homePath();
    return home != u"/" && isInside(path, home) ? u'~' + path.mid(home.size()) : path;
}
