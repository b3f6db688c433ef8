#pragma once

#include "engine/changes/Change.h"

#include <QList>
#include <QString>

#include <optional>

/// The rows in which the change of one file is reviewed.
namespace ReviewPatch {
/// Line numbers of the new file, from `first` up to but not including `end`.
struct Lines
{
    qint64 first = 1;
    qint64 end = 1;

    qint64 count() const { return end - first; }
    bool operator==(const Lines &) const = default;
};

struct Row
{
    /// The index of the line of the text that it comes from. For a fold, that of its hunk header.
    int id = 0;
    std::optional<qint64> number = {};
    /// Without the sign. It points into the text.
    QStringView code = {};
    /// "+", "-" or a space. Null for a row that has none.
    QChar sign = {};
    /// Makes the row a fold: the unchanged lines that the diff leaves out here.
    std::optional<Lines> hidden = {};
};

/// In a text with hunks, folds take the place of the headers, and git's lines before the first hunk are left out.
QList<Row> lines(const QString &text, Change::Kind kind);
}
