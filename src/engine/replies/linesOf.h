#pragma once

#include <QList>
#include <QStringView>

/// LF, VT, FF, CR, NEL and Unicode's separators of lines and paragraphs.
constexpr bool isLineBreak(QChar unit)
{
    return (unit >= u'\n' && unit <= u'\r') || unit == u'\u0085' || unit == u'\u2028' || unit == u'\u2029';
}

/// Views into the text, without the breaks. CR LF is one break, and n breaks make n + 1 lines.
QList<QStringView> linesOf(QStringView text);

/// How often the character stands at the beginning of the text.
qsizetype leadingCount(QChar character, QStringView text);
