#pragma once

#include <QStringList>

#include <variant>

/// A table written with pipes.
struct ReplyTable
{
    /// One for each column.
    QList<Qt::AlignmentFlag> alignments;
    /// The header first. Each has one cell of inline Markdown for each column.
    QList<QStringList> rows;

    bool operator==(const ReplyTable &) const = default;

    /// A line as it was written, or a table in place of all its lines.
    using Part = std::variant<QString, ReplyTable>;
    static QList<Part> parts(const QString &prose);

    static constexpr int columnGap = 20;
    /// Longer cells wrap, unless there is room left.
    static constexpr double widestColumn = 280;
    /// From the widths that the columns would take without wrapping. The widest takes what room is left, or gives some.
    static QList<double> columnWidths(const QList<double> &natural, double available);
    /// With the gaps between the columns.
    static double widthOf(const QList<double> &columns);
};
