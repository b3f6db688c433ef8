/*
 * Works out the totals, size and display order of a list of changes. The size check builds on the
 * same sums that plus() and minus() report.
 */
#include "engine/changes/FileSummary.h"

#include "base/NaturalOrder.h"

#include <algorithm>
#include <numeric>

static constexpr qsizetype mostFilesAtOnce = 20;
static constexpr qint64 mostLinesAtOnce = 1'500;

// Adds up in 64 bits, since the int counts of many files could together exceed an int.
static qint64 sumOf(const QList<Change> &files, int Change::*count)
{
    return std::transform_reduce(files.begin(), files.end(), qint64(0), std::plus(), std::mem_fn(count));
}

qint64 FileSummary::plus() const
{
    return sumOf(files, &Change::plus);
}

qint64 FileSummary::minus() const
{
    return sumOf(files, &Change::minus);
}

bool FileSummary::knowsLines() const
{
    // A detached head has an empty branch, which still counts as having one.
    return branch || std::ranges::any_of(files, [](const Change &file) { return file.edit.has_value(); });
}

bool FileSummary::isLarge() const
{
    // The limits themselves are not yet large: 20 files with 1,500 lines pass.
    return files.size() > mostFilesAtOnce || limited || plus() + minus() > mostLinesAtOnce;
}

// "a" and "A" can both be folders. Left equal, their files would mix.
static bool isNameBefore(const QString &name, const QString &other)
{
    // Where comesBefore() ranks two different names neither way, the plain comparison decides.
    return name != other && (comesBefore(name, other) || (name < other && !comesBefore(other, name)));
}

QList<Change> FileSummary::ordered(const QList<Change> &files)
{
    // The pointers lead into `files`, which must stay unchanged until the copies are made.
    QList<std::pair<QStringList, const Change *>> byNames;
    for (const Change &file : files)
        byNames.append({file.id.split(u'/', Qt::SkipEmptyParts), &file});
    std::ranges::stable_sort(byNames, [](const auto &file, const auto &other) {
        return std::ranges::lexicographical_compare(file.first, other.first, &isNameBefore);
    });
    QList<Change> ordered;
    for (const auto &[names, file] : std::as_const(byNames))
        ordered.append(*file);
    return ordered;
}

QString FileSummary::branchName(const QString &ref)
{
    // Cuts after the second slash only, so "refs/heads/a/b" gives "a/b".
    return ref.section(u'/', 2);
}
