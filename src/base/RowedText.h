#pragma once

#include <QList>
#include <QString>

/// A text that is cut into rows. Copies share its memory.
struct RowedText
{
    /// All rows in their order, with what separates them.
    QString text;
    /// Where each row begins.
    QList<qsizetype> starts;

    int rowCount() const { return int(starts.size()); }
    /// Without LF, CR LF or CR at its end.
    QStringView row(int index) const
    {
        const qsizetype start = starts[index], next = index + 1 < starts.size() ? starts[index + 1] : text.size();
        QStringView row = QStringView(text).sliced(start, next - start);
        for (const QChar lineBreak : {u'\n', u'\r'}) {
            if (row.endsWith(lineBreak))
                row.chop(1);
        }
        return row;
    }
};
