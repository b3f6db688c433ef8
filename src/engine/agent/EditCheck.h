#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// Whether a file on disk is what the agent says that it has written.
namespace EditCheck {
/// The path below the project of a file that the agent reports, empty when no edit of it can have been approved.
/// The project's folder is canonical; the path is taken as it stands.
QString pathInside(const QString &folder, const QString &reportedPath);

/// True when the file holds exactly these bytes, lies in the folder without any symlink on the way and has no second
/// hard link.
bool holds(const QString &folder, const QString &path, const QByteArray &content);
/// The bytes of such a file, if there is one.
std::optional<QByteArray> read(const QString &folder, const QString &path);
}
