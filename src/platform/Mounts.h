#pragma once

#include <QByteArray>
#include <QString>

/// Where the file systems of this computer are.
namespace Mounts {
/// What the system says of them. Unlike a look at a folder this never waits for another computer.
QByteArray list();

/// True where a mere look at a folder can wait for ever: on a network, behind another program, or mounted on demand.
bool canHang(const QString &path, const QByteArray &mounts = list());
}
