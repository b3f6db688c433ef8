#pragma once

#include <QStringView>

#include <array>

/// Recognises the tokens of the languages that FileSyntax colours.
///
/// Each rule gives the end of the token that begins at `start`, or `none`. Ask with a `start` that never goes back:
/// then all calls together read each character a few times, where a regular expression would read the rest of a long
/// line again from each of its quotes.
class TokenScanner
{
public:
    /// Not a std::optional, which takes longer to return than most rules take to refuse.
    using End = qsizetype;
    static constexpr End none = 0;

    explicit TokenScanner(QStringView text) : m_text(text) {}

    /// False where no rule can match, which spares asking them for most characters.
    bool mayBeginToken(qsizetype start) const;

    // One that is never closed runs to the end.
    End blockComment(qsizetype start);
    End markupComment(qsizetype start);
    /// After "//", or a block comment.
    End slashComment(qsizetype start);
    End hashComment(qsizetype start);

    /// In single or double quotes, on one line.
    End string(qsizetype start);
    /// Also in backquotes, on any number of lines.
    End stringOrTemplate(qsizetype start);
    /// Decimal or hexadecimal, with a unit such as "px".
    End number(qsizetype start);

    End keyword(qsizetype start);
    /// Begins with a capital, or is built in.
    End typeName(qsizetype start);
    /// Before "(".
    End calledName(qsizetype start);
    /// After "." or before ":".
    End memberName(qsizetype start);

    /// After "<" or "</".
    End tagName(qsizetype start);
    /// Before "=".
    End attributeName(qsizetype start);

    End hexColour(qsizetype start);
    End styleProperty(qsizetype start);
    /// An at-rule, or "!important".
    End styleKeyword(qsizetype start);
    End styleFunction(qsizetype start);
    /// Of a class or an id.
    End selector(qsizetype start);

    End jsonKey(qsizetype start);
    End jsonLiteral(qsizetype start);

    /// A letter or a digit of any script, or "_". False outside the text.
    bool isWord(qsizetype index) const { return unit(index) == u'_' || QChar::isLetterOrNumber(character(index)); }
    qsizetype afterSpaces(qsizetype index) const;

private:
    char16_t unit(qsizetype index) const { return index >= 0 && index < m_text.size() ? m_text[index].unicode() : 0; }
    /// Both halves of a surrogate pair give the whole character.
    char32_t character(qsizetype index) const
    {
        const char16_t own = unit(index);
        if (!QChar::isSurrogate(own))
            return own;
        return QChar::isHighSurrogate(own) ? QChar::surrogateToUcs4(own, unit(index + 1))
                                           : QChar::surrogateToUcs4(unit(index - 1), own);
    }
    bool has(qsizetype index, QStringView part) const;
    bool isName(qsizetype index, QStringView signs) const;
    qsizetype skip(qsizetype index, bool (*accepts)(char32_t)) const;

    End restOfName(qsizetype index, QStringView signs) const;
    End wholeName(qsizetype start, QStringView signs) const;
    End before(char16_t sign, End end) const;
    End beforeSpacesAnd(char16_t sign, End end) const;
    End wordAmong(qsizetype start, const QSet<QStringView> &words) const;
    End enclosed(qsizetype start, QStringView opening, QStringView closing) const;
    End restOfLine(qsizetype start, QStringView opening) const;
    End afterUnit(qsizetype digitsEnd) const;

    const QStringView m_text;
    /// For each kind of quote, where the last search for the closing one gave up.
    std::array<qsizetype, 3> m_unclosedUntil{};
};
