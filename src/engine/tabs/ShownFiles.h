#pragma once

#include "base/CodeSource.h"

#include <QMap>
#include <QPointF>
#include <QSet>

#include <optional>

/// Tells whether the text at a remembered place is still the same. It holds for one run of the program.
inline size_t fingerprintOf(QStringView text)
{
    return qHash(text);
}

/// One form in which a file is shown.
struct FileDisplay
{
    QString file;
    /// The user has chosen the file's own text over the formatted one.
    bool original = false;

    bool operator==(const FileDisplay &) const = default;
    bool operator<(const FileDisplay &other) const
    {
        return std::tie(file, original) < std::tie(other.file, other.original);
    }
};

/// Where the user was in one form of a file.
struct FilePosition
{
    /// How far it is scrolled: sideways in pixels, and down in lines, so that it holds at another width too.
    QPointF origin;
    CodeSource::Span selection;
    bool wrapped = true;
    /// Of the selected text.
    size_t fingerprint = 0;
};

/// A line that the viewer goes to when it shows the file.
struct PendingLine
{
    QString file;
    /// Counted from 1.
    qint64 number = 0;
    /// Of the line without its line break.
    size_t fingerprint = 0;
};

/// What a tab remembers of the files that it has shown. None of it is saved. Paths are absolute.
struct ShownFiles
{
    QSet<QString> originalFiles;
    QMap<FileDisplay, FilePosition> filePositions;
    /// Set it after the tab has visited the file, because a visit clears it.
    std::optional<PendingLine> pendingLine;
};
