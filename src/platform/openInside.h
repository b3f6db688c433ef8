#pragma once

#include <QFile>

#include <memory>

/// Opens a regular file for reading by its path below a folder. No link is followed on the way, so what is read lies in
/// the folder even when the path changes meanwhile. Throws a Problem in the system's words.
std::unique_ptr<QFile> openInside(const QString &folder, const QString &relativePath);
