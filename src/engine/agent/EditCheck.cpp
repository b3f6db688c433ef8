#include "engine/agent/EditCheck.h"

#include "base/Problem.h"
#include "platform/openInside.h"

#include <algorithm>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

QString EditCheck::pathInside(const QString &folder, const QString &reportedPath)
{
    if (!reportedPath.startsWith(folder + u'/') || reportedPath.contains(QChar::Null))
        return {};
    const QString path = reportedPath.mid(folder.size() + 1);
    const QStringList pieces = path.split(u'/');
    const QString name = pieces.last().toLower();
    const bool hasDetours = std::ranges::any_of(
        pieces, [](const QString &piece) { return piece.isEmpty() || piece == u"."_s || piece == u".."_s; });
    const bool isSecret = name.startsWith(u".env"_s) || name.endsWith(u".pem"_s) || name.endsWith(u".key"_s);
    return hasDetours || isSecret ? QString() : path;
}

bool EditCheck::holds(const QString &folder, const QString &path, const QByteArray &content)
{
    try {
        const std::unique_ptr<QFile> file = openInside(folder, path);
        struct stat status;
        return fstat(file->handle(), &status) == 0 && status.st_nlink == 1 && status.st_size == content.size() &&
               file->read(content.size() + 1) == content;
    } catch (const Problem &) {
        return false;
    }
}
