#pragma once

#include "base/Problem.h"

#include <QFile>

#include <memory>
#include <optional>

/// Why openInside() has failed, in the system's words.
struct NotOpened : Problem
{
    enum class Reason { missing, notRegular, beyondLink, other };

    NotOpened(const QString &sentence, Reason reason) : Problem(sentence), reason(reason) {}

    Reason reason;
};

/// Opens a regular file for reading by its path below a folder. No link is followed on the way, so what is read lies in
/// the folder even when the path changes meanwhile. Throws NotOpened.
std::unique_ptr<QFile> openInside(const QString &folder, const QString &relativePath);
/// For a name that need not be UTF-8.
std::unique_ptr<QFile> openInside(const QString &folder, const QByteArray &relativePath);

/// What a link below a folder holds. It is not followed, and no other on the way: then, and where there is no link,
/// this is std::nullopt.
std::optional<QByteArray> linkInside(const QString &folder, const QString &relativePath);
