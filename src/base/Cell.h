#pragma once

#include <QString>

/// One character of a line, with its accents, on the grid of a monospaced font.
struct Cell
{
    enum Kind : quint8 {
        narrow,
        /// Two columns: Chinese, Japanese, Korean and emoji.
        wide,
        /// Reaches to the next fourth column.
        tab,
        /// One column for what has no picture of its own, and could hide or reorder text: control characters, marks of
        /// direction, spaces without width.
        mark,
    };

    /// In UTF-16 units.
    qsizetype offset = 0;
    qsizetype column = 0;
    /// 0 at the end of the line.
    int length = 0;
    int width = 0;
    Kind kind = narrow;

    /// The cell that begins at an offset, given the column in which that lies.
    static Cell at(QStringView line, qsizetype offset, qsizetype column)
    {
        if (offset >= line.size())
            return {line.size(), column};
        // Nearly all code is ASCII, and nothing below the accents joins the character before it.
        const char16_t unit = line[offset].unicode();
        if (unit >= u' ' && unit <= u'~' && (offset + 1 == line.size() || line[offset + 1].unicode() < 0x300))
            return {offset, column, 1, 1};
        return beyondAscii(line, offset, column);
    }

    Cell next(QStringView line) const { return at(line, offset + length, column + width); }
    /// Skips to the last of the printable ASCII characters that follow each other from here, before the offset `end`.
    /// Many times faster than next().
    Cell lastOfAsciiRun(QStringView line, qsizetype end) const;
    bool isEnd() const { return length == 0; }
    bool isEmoji(QStringView line) const;

private:
    static Cell beyondAscii(QStringView line, qsizetype offset, qsizetype column);
};

/// With "⋯ 3,000 blanks ⋯" in place of each gap that could push the rest of a text out of sight.
QString withGapsMarked(const QString &text);
/// The same, and with U+FFFD in place of each Cell::mark but "\n": for what the user agrees to outside a code view.
QString withHiddenMarked(const QString &text);
/// With the same signs, for the name of a file, in which a tab and a line break show as arrows.
QString nameOnOneLine(const QString &name);
/// The same in backticks, for a sentence that a reply can show: `__init__.py` would be bold there.
QString nameInSentence(const QString &name);
