#include "base/TextRows.h"

void TextRows::setText(const QString &text)
{
    if (text == m_text)
        return;
    const bool hasGrown = !m_text.isEmpty() && text.startsWith(m_text);
    if (!hasGrown)
        m_starts = {0};
    const int lastRow = rowCount() - 1;
    m_text = text;
    for (qsizetype end = text.indexOf(u'\n', m_starts.last()); end >= 0; end = text.indexOf(u'\n', end + 1))
        m_starts.append(end + 1);

    emit textChanged();
    if (hasGrown)
        emit spliced(lastRow, 1, rowCount() - lastRow);
    else
        emit replaced();
}

CodeSource::Span TextRows::span(int row) const
{
    return {m_starts[row], row + 1 < rowCount() ? m_starts[row + 1] - 1 : m_text.size()};
}

QStringView TextRows::rowText(int row) const
{
    const auto [start, end] = span(row);
    return QStringView(m_text).sliced(start, end - start);
}
