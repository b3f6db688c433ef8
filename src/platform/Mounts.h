#pragma once

#include <QByteArray>
#include <QString>

/// The mount table.
namespace Mounts {
/// What the system says of them. Unlike a look at a folder this never waits for another computer.
QByteArray list();

/// True where a mere look at a folder can wait for ever: on a network file system, FUSE or an automount.
bool canHang(const QString &path, const QByteArray &mounts = list());
/// Where such file systems are mounted.
QStringList thatCanHang(const QByteArray &mounts = list());

/// The mount point that is closest to the path, of those above it. Empty when there is none.
QString innermost(const QString &path, const QStringList &mountPoints);
}
