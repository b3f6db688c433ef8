#include "workspace/changes/ReviewRows.h"

#include "engine/changes/Diff.h"

ReviewRows::ReviewRows()
{
    connect(this, &TextRows::textChanged, this, &ReviewRows::countLines);
    connect(this, &ReviewRows::fileKindChanged, this, &ReviewRows::countLines);
    connect(this, &ReviewRows::fileKindChanged, this, &CodeSource::lookChanged);
}

QList<QStringView> ReviewRows::rows() const
{
    QList<QStringView> rows(rowCount());
    for (int row = 0; row < rowCount(); ++row)
        rows[row] = rowText(row);
    return rows;
}

void ReviewRows::countLines()
{
    m_numbers.clear();
    if (m_fileKind != FileKind::None)
        m_numbers = Diff::lineNumbers(rows(), FileKind::toChangeKind(m_fileKind));
}

static std::optional<CodeSource::Ink> inkInDiff(QStringView row)
{
    if (row.startsWith(u'+'))
        return CodeSource::Ink::added;
    if (row.startsWith(u'-'))
        return CodeSource::Ink::removed;
    if (row.startsWith(u"@@"))
        return CodeSource::Ink::actionText;
    return std::nullopt;
}

CodeSource::RowLook ReviewRows::look(int row) const
{
    const QStringView text = rowText(row);
    RowLook look;
    if (m_fileKind != FileKind::Preview)
        look.tint = inkInDiff(text);
    look.ink = look.tint.value_or(Ink::foreground);
    if (const std::optional<qint64> number = m_numbers.value(row))
        look.label = QString::number(*number);
    return look;
}

int ReviewRows::rowBeforeFirstChange() const
{
    return Diff::rowBeforeFirstChange(rows());
}
