#pragma once

#include "base/Record.h"
#include "engine/changes/Change.h"

/// A row of a list of changes: a file, or in the tree a folder.
struct ChangeRow
{
    QString path;
    /// What the row shows of the path, on one line.
    QString name;
    int level = 0;
    bool isFolder = false;
    bool isCollapsed = false;
    bool isNew = false;
    bool counted = false;
    int plus = 0;
    int minus = 0;

    bool operator==(const ChangeRow &) const = default;

    static ChangeRow of(const Change &file, const QString &name, int level = 0);
};
BOOST_DESCRIBE_STRUCT(ChangeRow, (), (path, name, level, isFolder, isCollapsed, isNew, counted, plus, minus))
