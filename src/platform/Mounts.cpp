#include "platform/Mounts.h"

#include <QFile>

#include <algorithm>
#include <array>

QByteArray Mounts::list()
{
    QFile file(QStringLiteral("/proc/self/mountinfo"));
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// Blanks and the like are written as \040.
static QString unescaped(const QByteArray &escaped)
{
    QByteArray path;
    for (qsizetype i = 0; i < escaped.size(); ++i) {
        if (escaped[i] == '\\') {
            path += char(escaped.mid(i + 1, 3).toInt(nullptr, 8));
            i += 3;
        } else {
            path += escaped[i];
        }
    }
    return QFile::decodeName(path);
}

static bool holds(const QString &mountPoint, const QString &path)
{
    return path == mountPoint || path.startsWith(mountPoint.endsWith(u'/') ? mountPoint : mountPoint + u'/');
}

bool Mounts::canHang(const QString &path, const QByteArray &mounts)
{
    constexpr std::array types{"nfs", "cifs", "smb", "fuse", "autofs", "9p", "afs", "ceph", "glusterfs"};
    QString closest;
    bool canHang = false;
    // "36 35 98:0 / /home rw,noatime master:1 - ext4 /dev/sda2 rw". A later mount covers an earlier one.
    for (const QByteArray &line : mounts.split('\n')) {
        const QList<QByteArray> fields = line.split(' ');
        const qsizetype separator = fields.indexOf("-");
        if (separator < 5 || separator + 1 >= fields.size())
            continue;
        const QString mountPoint = unescaped(fields[4]);
        if (mountPoint.size() < closest.size() || !holds(mountPoint, path))
            continue;
        closest = mountPoint;
        canHang = std::ranges::any_of(types, [&](const char *type) { return fields[separator + 1].startsWith(type); });
    }
    return canHang;
}

QStringList Mounts::thatCanHang(const QByteArray &mounts)
{
    QStringList folders;
    for (const QByteArray &line : mounts.split('\n'))
        folders += unescaped(line.split(' ').value(4));
    folders.removeDuplicates();
    folders.removeIf([&](const QString &folder) { return folder.isEmpty() || !canHang(folder, mounts); });
    return folders;
}

QString Mounts::innermost(const QString &path, const QStringList &mountPoints)
{
    QString closest;
    for (const QString &mountPoint : mountPoints) {
        if (mountPoint.size() > closest.size() && holds(mountPoint, path))
            closest = mountPoint;
    }
    return closest;
}
