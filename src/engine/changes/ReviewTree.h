#pragma once

#include "engine/changes/Change.h"

#include <QSet>

/// Changed files, grouped by their folders.
namespace ReviewTree {
struct Row
{
    QString path;
    /// The last part of the path.
    QString name;
    int level = 0;
    /// Points into the files. Null for a folder.
    const Change *file = nullptr;
};

/// The files of a folder have to stand together. A collapsed folder has a row, and nothing below it has.
QList<Row> rows(const QList<const Change *> &files, const QSet<QString> &collapsed);
}
