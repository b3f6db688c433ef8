#include "workspace/changes/ReviewRows.h"

#include "engine/changes/Diff.h"

using namespace Qt::StringLiterals;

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

    const bool isInFile = m_fileKind == FileKind::Preview || text.startsWith(u'+') || text.startsWith(u' ');
    if (m_opensLines && isInFile && lineNumber(row) > 0) {
        look.labelIsButton = true;
        look.labelInk = Ink::actionText;
        look.labelTip = u"Open line "_s + look.label;
    }
    return look;
}

int ReviewRows::rowBeforeFirstChange() const
{
    return Diff::rowBeforeFirstChange(rows());
}

qint64 ReviewRows::lineNumber(int row) const
{
    return m_numbers.value(row).value_or(0);
}

QString ReviewRows::code(int row) const
{
    return rowText(row).mid(m_fileKind == FileKind::Preview ? 0 : 1).toString();
}
