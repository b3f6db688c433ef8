#pragma once

#include "engine/changes/Change.h"

#include <QList>
#include <QStringView>

#include <optional>

/// Reads the rows of a text that shows a change.
namespace Diff {
bool isHunkHeader(QStringView row);
/// Where a hunk begins in the new file. std::nullopt for a malformed header, and for a number from which the rows can't
/// be counted on.
std::optional<qint64> firstNewLine(QStringView header, qsizetype rowCount);

/// The number that each row has in its file: in the old one for a removed row, else in the new one. Hunk headers, rows
/// outside a hunk and those after a malformed header have none.
QList<std::optional<qint64>> lineNumbers(const QList<QStringView> &rows, Change::Kind kind);

/// The row before the first added or removed one, which is where a short preview begins. 0 unless the rows begin with a
/// hunk header: what stands before a diff, such as a command, must stay in sight.
int rowBeforeFirstChange(const QList<QStringView> &rows);
}
