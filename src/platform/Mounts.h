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
}
