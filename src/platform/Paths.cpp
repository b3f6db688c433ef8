#include "platform/Paths.h"

#include "platform/lookBriefly.h"

#include <QDir>
#include <QFileInfo>

#include <climits>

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
