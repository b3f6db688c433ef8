#include "engine/agent/EditCheck.h"

#include "base/Problem.h"
#include "engine/files/SecretNames.h"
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
    const bool hasDetours = std::ranges::any_of(
        pieces, [](const QString &piece) { return piece.isEmpty() || piece == u"."_s || piece == u".."_s; });
    return hasDetours || SecretNames::isKeptFromAgent(pieces.last()) ? QString() : path;
}

// Nothing for a file that has a second name or is reached through a link.
static std::unique_ptr<QFile> openPlain(const QString &folder, const QString &path)
{
    try {
        std::unique_ptr<QFile> file = openInside(folder, path);
        struct stat status;
        return fstat(file->handle(), &status) == 0 && status.st_nlink == 1 ? std::move(file) : nullptr;
    } catch (const Problem &) {
        return nullptr;
    }
}

bool EditCheck::holds(const QString &folder, const QString &path, const QByteArray &content)
{
    const std::unique_ptr<QFile> file = openPlain(folder, path);
    return file && file->size() == content.size() && file->read(content.size() + 1) == content;
}

std::optional<QByteArray> EditCheck::read(const QString &folder, const QString &path)
{
    const std::unique_ptr<QFile> file = openPlain(folder, path);
    return file ? std::optional(file->readAll()) : std::nullopt;
}
