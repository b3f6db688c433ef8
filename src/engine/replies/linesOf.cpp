#include "engine/replies/linesOf.h"

QList<QStringView> linesOf(QStringView text)
{
    QList<QStringView> lines;
    qsizetype start = 0;
    for (qsizetype index = 0; index < text.size(); ++index) {
        if (!isLineBreak(text[index]))
            continue;
        lines.append(text.sliced(start, index - start));
        if (text.sliced(index).startsWith(u"\r\n"))
            ++index;
        start = index + 1;
    }
    lines.append(text.sliced(start));
    return lines;
}

qsizetype leadingCount(QChar character, QStringView text)
{
    qsizetype count = 0;
    while (count < text.size() && text[count] == character)
        ++count;
    return count;
}
