#pragma once

#include <QString>

/// Folders and files as the system knows them.
namespace Paths {
/// The absolute path without links, "." and "..". What does not exist yet is appended to the part that does.
QString canonical(const QString &path);

/// True when the path is the folder itself or lies below it. Both are canonical.
bool isInside(const QString &path, const QString &folder);

/// True when both lead to one file. An empty path leads to none.
bool isSame(const QString &one, const QString &other);

/// The way from a folder to a file, both taken without their links.
QString relative(const QString &file, const QString &folder);

/// The path as people read it, with "~" for the home folder.
QString abbreviated(const QString &path);
}
