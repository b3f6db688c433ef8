#include "base/TextRows.h"

void TextRows::setText(const QString &text)
{
    if (text == m_content.text)
        return;
    const bool hasGrown = !m_content.text.isEmpty() && text.startsWith(m_content.text);
    QList<qsizetype> &starts = m_content.starts;
    if (!hasGrown)
        starts = {0};
    const int lastRow = rowCount() - 1;
    m_content.text = text;
    for (qsizetype end = text.indexOf(u'\n', starts.last()); end >= 0; end = text.indexOf(u'\n', end + 1))
        starts.append(end + 1);

    emit textChanged();
    if (hasGrown)
        emit spliced(lastRow, 1, rowCount() - lastRow);
    else
        emit replaced();
}
