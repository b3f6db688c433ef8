/*
 * Works out where the tokens of source code, markup, style sheets and JSON end, by position and
 * without copying text. A public rule takes a start and returns the index just behind the token.
 * Most rules chain the private helpers, which hand an End on and let `none` fall through. Zero can
 * mean `none` because a token has at least one character. The one state that changes is
 * m_unclosedUntil, which stringOrTemplate() writes for string() and jsonKey() too. It makes a
 * result depend on earlier calls, so a scanner that goes back could refuse a closed string.
 */
#include "engine/files/TokenScanner.h"

#include <QList>
#include <QSet>

#include <algorithm>

// What a name may hold beside the characters of a word.
static constexpr QStringView inCode = u"$", inStyle = u"-", inMarkup = u":-";

static bool isAsciiDigit(char32_t character)
{
    return character >= u'0' && character <= u'9';
}

static bool isHexLetter(char32_t character)
{
    return (character >= u'a' && character <= u'f') || (character >= u'A' && character <= u'F');
}

static bool isLineBreak(char32_t character)
{
    return character == u'\n' || character == u'\r';
}

static QSet<QStringView> wordSet(QStringView words)
{
    // The views point into the caller's string, which therefore has to outlive the set. The
    // callers here pass literals.
    const QList<QStringView> list = words.split(u' ');
    return {list.begin(), list.end()};
}

bool TokenScanner::mayBeginToken(qsizetype start) const
{
    if (isWord(start))
        return !isWord(start - 1);
    return std::u16string_view(u"\"'`/#<$-:@!.").find(unit(start)) != std::u16string_view::npos;
}

inline bool TokenScanner::isName(qsizetype index, QStringView signs) const
{
    return isWord(index) || std::ranges::find(signs, QChar(unit(index))) != signs.end();
}

inline bool TokenScanner::has(qsizetype index, QStringView part) const
{
    // Comparing one unit first is cheap. It also keeps an index outside the text, such as the -2
    // that tagName() can pass, away from sliced(), which needs a valid one. `part` must not be
    // empty.
    return unit(index) == part.front() && m_text.sliced(index).startsWith(part);
}

inline qsizetype TokenScanner::skip(qsizetype index, bool (*accepts)(char32_t)) const
{
    // This advances by UTF-16 units, but character() gives the same code point for both halves of
    // a pair, so a pair is accepted or refused as a whole.
    while (index < m_text.size() && accepts(character(index)))
        ++index;
    return index;
}

qsizetype TokenScanner::afterSpaces(qsizetype index) const
{
    return skip(index, QChar::isSpace);
}

inline TokenScanner::End TokenScanner::restOfName(qsizetype index, QStringView signs) const
{
    qsizetype end = index;
    while (isName(end, signs))
        ++end;
    return end > index ? end : none;
}

inline TokenScanner::End TokenScanner::wholeName(qsizetype start, QStringView signs) const
{
    return isName(start - 1, signs) ? none : restOfName(start, signs);
}

inline TokenScanner::End TokenScanner::before(char16_t sign, End end) const
{
    return end && unit(end) == sign ? end : none;
}

inline TokenScanner::End TokenScanner::beforeSpacesAnd(char16_t sign, End end) const
{
    // The spaces only help to decide. The end returned is that of the name: 4 for “href =”.
    return end && unit(afterSpaces(end)) == sign ? end : none;
}

inline TokenScanner::End TokenScanner::wordAmong(qsizetype start, const QSet<QStringView> &words) const
{
    const End end = wholeName(start, {});
    return end && words.contains(m_text.sliced(start, end - start)) ? end : none;
}

inline TokenScanner::End TokenScanner::enclosed(qsizetype start, QStringView opening, QStringView closing) const
{
    if (!has(start, opening))
        return none;
    const qsizetype found = m_text.indexOf(closing, start + opening.size());
    return found < 0 ? m_text.size() : found + closing.size();
}

inline TokenScanner::End TokenScanner::restOfLine(qsizetype start, QStringView opening) const
{
    if (!has(start, opening))
        return none;
    return skip(start, [](char32_t character) { return !isLineBreak(character); });
}

TokenScanner::End TokenScanner::blockComment(qsizetype start)
{
    return enclosed(start, u"/*", u"*/");
}

TokenScanner::End TokenScanner::markupComment(qsizetype start)
{
    return enclosed(start, u"<!--", u"-->");
}

TokenScanner::End TokenScanner::slashComment(qsizetype start)
{
    const End end = restOfLine(start, u"//");
    return end ? end : blockComment(start);
}

TokenScanner::End TokenScanner::hashComment(qsizetype start)
{
    return restOfLine(start, u"#");
}

TokenScanner::End TokenScanner::string(qsizetype start)
{
    return unit(start) == u'`' ? none : stringOrTemplate(start);
}

TokenScanner::End TokenScanner::stringOrTemplate(qsizetype start)
{
    const char16_t quote = unit(start);
    // The position in this string is also the index into m_unclosedUntil. Any other character
    // gives npos, which the comparison with the array's size refuses.
    const size_t kind = std::u16string_view(u"\"'`").find(quote);
    // A quote that an unclosed string has passed is escaped. A search from there would go the same way in vain.
    if (kind >= m_unclosedUntil.size() || start < m_unclosedUntil[kind])
        return none;
    qsizetype index = start + 1;
    while (index < m_text.size() && (quote == u'`' || !isLineBreak(unit(index)))) {
        if (unit(index) == quote)
            return index + 1;
        // A backslash takes the next unit with it, even a line feed, so a quoted string can go on
        // after an escaped line end. Behind a last backslash the index lands one past the text,
        // which ends the loop as well.
        index += unit(index) == u'\\' ? 2 : 1;
    }
    // In “"a\"b” the search from 0 gives up at 5. The escaped quote at 3 lies before that and is
    // refused without a search of its own.
    m_unclosedUntil[kind] = index;
    return none;
}

// The end of the word, if nothing but a unit stands between the digits and it.
TokenScanner::End TokenScanner::afterUnit(qsizetype digitsEnd) const
{
    static const QSet<QStringView> units = wordSet(u"px em rem vh vw ms s");
    const End end = restOfName(digitsEnd, {});
    // “12” and “12px” pass, “12th” doesn't: digits aren't cut out of a longer word.
    if (!end)
        return digitsEnd;
    return units.contains(m_text.sliced(digitsEnd, end - digitsEnd)) ? end : none;
}

TokenScanner::End TokenScanner::number(qsizetype start)
{
    const qsizetype wholeEnd =
        isWord(start - 1) ? start : skip(start, [](char32_t digit) { return isAsciiDigit(digit) || digit == u'_'; });
    if (wholeEnd == start)
        return none;

    if (has(start, u"0x") || has(start, u"0X")) {
        const qsizetype first = start + 2;
        qsizetype end =
            skip(first, [](char32_t digit) { return isAsciiDigit(digit) || isHexLetter(digit) || digit == u'_'; });
        // “e” is a hexadecimal digit too. In “0x10em” the digits seem to end at 5, behind the “e”.
        // One step back leaves “em” for afterUnit(), which then gives 6.
        if (has(end - 1, u"em") && !isWord(end + 1))
            --end;
        return end > first ? afterUnit(end) : none;
    }

    const bool hasFraction = unit(wholeEnd) == u'.' && isAsciiDigit(unit(wholeEnd + 1));
    const qsizetype fractionEnd = hasFraction ? skip(wholeEnd + 1, isAsciiDigit) : wholeEnd;
    // The exponent's digits would start at 3 in “1e-5” and at 2 in “1e5”. In “2em” an “m” stands
    // there, so the “e” is left to the unit.
    const qsizetype exponent = fractionEnd + (unit(fractionEnd + 1) == u'-' || unit(fractionEnd + 1) == u'+' ? 2 : 1);
    const bool hasExponent =
        (unit(fractionEnd) == u'e' || unit(fractionEnd) == u'E') && QChar::isDigit(character(exponent));
    const End end = afterUnit(hasExponent ? skip(exponent, QChar::isDigit) : fractionEnd);
    // Of "1.5x", the "1" is a number.
    return !end && hasFraction ? wholeEnd : end;
}

TokenScanner::End TokenScanner::keyword(qsizetype start)
{
    static const QSet<QStringView> keywords = wordSet(
        u"abstract actor as async await break case catch class const continue def default defer do else enum export "
        "extends extension false final finally for from func function guard if implements import in init instanceof "
        "interface is let mutating new nil not null of override private protected protocol public return self static "
        "struct super switch this throw throws true try type typealias typeof undefined var void while with yield");
    return wordAmong(start, keywords);
}

TokenScanner::End TokenScanner::typeName(qsizetype start)
{
    static const QSet<QStringView> builtIn = wordSet(u"string boolean number any unknown");
    if (unit(start) < u'A' || unit(start) > u'Z' || isWord(start - 1))
        return wordAmong(start, builtIn);
    // A “$” may stand inside the name but not end it: “List$” gives 4. The capital at the start
    // stops the loop at the latest.
    qsizetype end = restOfName(start, inCode);
    while (!isWord(end - 1))
        --end;
    return end;
}

TokenScanner::End TokenScanner::calledName(qsizetype start)
{
    return before(u'(', wholeName(start, inCode));
}

TokenScanner::End TokenScanner::memberName(qsizetype start)
{
    return unit(start - 1) == u'.' ? restOfName(start, inCode) : before(u':', wholeName(start, inCode));
}

TokenScanner::End TokenScanner::tagName(qsizetype start)
{
    return unit(start - 1) == u'<' || has(start - 2, u"</") ? restOfName(start, inMarkup) : none;
}

TokenScanner::End TokenScanner::attributeName(qsizetype start)
{
    return beforeSpacesAnd(u'=', wholeName(start, inMarkup));
}

TokenScanner::End TokenScanner::hexColour(qsizetype start)
{
    if (unit(start) != u'#')
        return none;
    const qsizetype end = skip(start + 1, [](char32_t digit) { return QChar::isDigit(digit) || isHexLetter(digit); });
    const qsizetype digits = end - start - 1;
    // “#define” has three fitting digits, “def”, but the “i” behind them rules it out.
    return digits >= 3 && digits <= 8 && !isWord(end) ? end : none;
}

TokenScanner::End TokenScanner::styleProperty(qsizetype start)
{
    return beforeSpacesAnd(u':', wholeName(start, inStyle));
}

TokenScanner::End TokenScanner::styleKeyword(qsizetype start)
{
    static const QSet<QStringView> important = wordSet(u"important");
    if (unit(start) == u'@')
        return restOfName(start + 1, inStyle);
    return unit(start) == u'!' ? wordAmong(start + 1, important) : none;
}

TokenScanner::End TokenScanner::styleFunction(qsizetype start)
{
    return before(u'(', wholeName(start, inStyle));
}

TokenScanner::End TokenScanner::selector(qsizetype start)
{
    return unit(start) == u'.' || unit(start) == u'#' ? restOfName(start + 1, inStyle) : none;
}

TokenScanner::End TokenScanner::jsonKey(qsizetype start)
{
    // A string that is a value has no colon behind it and gives `none`. string() can still take it
    // afterwards, since only unclosed searches are remembered.
    return beforeSpacesAnd(u':', string(start));
}

TokenScanner::End TokenScanner::jsonLiteral(qsizetype start)
{
    static const QSet<QStringView> literals = wordSet(u"true false null");
    return wordAmong(start, literals);
}
