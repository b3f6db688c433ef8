/*
 * Works on the QTextDocument behind a QML editor, and on plain strings that are laid out only to
 * be measured. The methods for editors fetch the document anew at each call and change its layout,
 * formats or undo state in place. Emoji are found by one function, which a highlighter applies to
 * each paragraph. Shortening a text is a search that lays out one candidate after another.
 */
#include "ui/controls/TextDrawing.h"

#include <QQuickTextDocument>
#include <QSyntaxHighlighter>
#include <QTextBlock>
#include <QTextBoundaryFinder>
#include <QTextCursor>
#include <QTextLayout>

static QTextDocument *documentOf(const QQuickItem *editor)
{
    // `editor` must have the property textDocument, as a TextEdit does.
    return editor->property("textDocument").value<QQuickTextDocument *>()->textDocument();
}

void TextDrawing::keepGlyphs(QQuickItem *editor, int position) const
{
    // A position outside the text finds an invalid block, which has no layout.
    if (QTextLayout *layout = documentOf(editor)->findBlock(position).layout())
        layout->setCacheEnabled(true);
}

bool TextDrawing::hasEndlessWord(const QString &text)
{
    qsizetype length = 0;
    for (const QChar character : text) {
        // A no-break space is a space to isSpace() too, but no line wraps there, so it counts as
        // part of the word.
        const bool canWrap = character.isSpace() && character.decompositionTag() != QChar::NoBreak;
        length = canWrap ? 0 : length + 1;
        if (length > 5000)
            return true;
    }
    return false;
}

void TextDrawing::spaceLines(QQuickItem *editor, int spacing) const
{
    // A new cursor stands at the start, so the first paragraph's line height speaks for all of
    // them.
    QTextCursor cursor(documentOf(editor));
    // The change counts as one of the text, and so leads here again.
    if (cursor.blockFormat().lineHeight() == spacing)
        return;
    QTextBlockFormat format;
    format.setLineHeight(spacing, QTextBlockFormat::LineDistanceHeight);
    cursor.select(QTextCursor::Document);
    cursor.mergeBlockFormat(format);
}

QList<QTextLayout::FormatRange> TextDrawing::emojiIn(const QString &text)
{
    constexpr QChar selector(0xfe0f);
    qsizetype at = text.indexOf(selector);
    if (at < 0)
        return {};
    QTextCharFormat format;
    format.setFontFamilies({"Noto Color Emoji"});
    // Another font would be asked for the selector, and so part the signs that make up one emoji.
    format.setFontStyleStrategy(QFont::NoFontMerging);
    QList<QTextLayout::FormatRange> emoji;
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, text);
    while (at >= 0) {
        // Widens the selector to the whole sign around it. In a keycap, "1", selector, U+20E3, it
        // is found at 1, and the range becomes 0 to 3. The search goes on behind that, so a sign
        // with two selectors gets one range.
        characters.setPosition(at);
        const qsizetype start = characters.isAtBoundary() ? at : characters.toPreviousBoundary();
        const qsizetype end = characters.toNextBoundary();
        emoji.append({int(start), int(end - start), format});
        at = text.indexOf(selector, end);
    }
    return emoji;
}

namespace {
class EmojiHighlighter : public QSyntaxHighlighter
{
public:
    using QSyntaxHighlighter::QSyntaxHighlighter;

protected:
    void highlightBlock(const QString &text) override
    {
        for (const QTextLayout::FormatRange &emoji : TextDrawing::emojiIn(text))
            setFormat(emoji.start, emoji.length, emoji.format);
    }
};
}

void TextDrawing::colorEmoji(QQuickItem *editor) const
{
    // The document owns the highlighter. Each call adds another, so one call per editor is enough.
    new EmojiHighlighter(documentOf(editor));
}

void TextDrawing::endStepAfterBlank(QQuickItem *editor, int position) const
{
    QTextDocument *document = documentOf(editor);
    // Nothing is joined to the last step of an unmodified text.
    if (document->characterAt(position - 1).isSpace())
        document->setModified(false);
}

static bool wrapsInto(int lines, const QString &text, const QFont &font, qreal width)
{
    QTextOption wrapping;
    wrapping.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    // QTextLayout breaks a line at a separator, not at "\n".
    QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), font);
    layout.setTextOption(wrapping);
    layout.beginLayout();
    // Asks for one line more than allowed: the text fits if the layout runs out of text by then.
    for (int made = 0; made <= lines; ++made) {
        QTextLine line = layout.createLine();
        if (!line.isValid())
            return true;
        line.setLineWidth(width);
    }
    return false;
}

static QString keepingEnds(const QString &text, qsizetype each)
{
    QStringView head = QStringView(text).first(each), tail = QStringView(text).last(each);
    // A cut may fall inside a surrogate pair, whose remaining half would be no character.
    if (each > 0 && head.back().isHighSurrogate())
        head.chop(1);
    if (each > 0 && tail.front().isLowSurrogate())
        tail = tail.sliced(1);
    return head.toString() + u'…' + tail.toString();
}

QString TextDrawing::cutInMiddle(const QString &text, const QFont &font, qreal width, int lines) const
{
    // No line holds more characters than pixels, which keeps the layouts of a huge text small.
    const qsizetype most = qsizetype(std::max(width, 0.0)) * lines;
    if (text.size() <= most && wrapsInto(lines, text, font, width))
        return text;
    // Halves the gap between a length that fits and one that is taken not to. Each end gets at
    // most half the text, so the two never overlap: 100 characters start with 0 and 51, and 25 is
    // tried first. If nothing fits, "…" alone remains.
    qsizetype fitting = 0, tooMany = std::min(text.size(), most) / 2 + 1;
    while (tooMany - fitting > 1) {
        const qsizetype each = (fitting + tooMany) / 2;
        (wrapsInto(lines, keepingEnds(text, each), font, width) ? fitting : tooMany) = each;
    }
    return keepingEnds(text, fitting);
}
