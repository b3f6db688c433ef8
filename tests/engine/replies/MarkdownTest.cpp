/*
 * Feeds Markdown messages to the reply parser and compares what comes out with short readable
 * strings. A message goes through ReplyPiece::of, and the helpers turn the resulting pieces, prose
 * lines, tables and styled spans back into text with the styles spelled out in braces. Most cases
 * are rows of one data table. The remaining tests look at what such strings cannot show: size
 * limits, stable cuts while text grows, continuation flags, code written back to Markdown, and
 * column widths.
 */
#include "engine/replies/ReplyPiece.h"
#include "engine/replies/StyledText.h"

#include <QTest>

using namespace Qt::StringLiterals;

// A style is written around its text: {strong italic|word}.
static QString readingOfInline(const QString &markdown)
{
    const StyledText styled = StyledText::markdown(markdown);
    QString reading = styled.text;
    // Spans are visited from last to first, so that inserted braces do not move the offsets of
    // spans still to come. Within a span the closing brace goes in first for the same reason.
    for (auto span = styled.spans.crbegin(); span != styled.spans.crend(); ++span) {
        QStringList names{span->style.strong ? "strong" : "", span->style.emphasised ? "italic" : "",
            span->style.struck ? "struck" : "", span->style.code ? "code" : "", span->style.link.toString()};
        names.removeAll("");
        reading.insert(span->start + span->length, '}').insert(span->start, '{' + names.join(' ') + '|');
    }
    return reading;
}

static QString readingOfLine(const ProseLine &line)
{
    // The list is indexed by the number of line.kind, so its order has to match the enumerators of
    // that type. The empty last entry is plain prose, which gets no sign.
    const QStringList signs{
        "GAP", "HEADING ", "RULE", u"ITEM %1 %2 "_s.arg(line.indent).arg(line.marker), "QUOTE ", ""};
    return signs[int(line.kind)] + readingOfInline(line.text);
}

static QStringList readingOfTable(const ReplyTable &table)
{
    QStringList reading{"TABLE "};
    // One sign for each column: < is left, > is right and ^ stands for any other alignment, so
    // :--, :-: and -: read as <^>.
    for (const Qt::AlignmentFlag alignment : table.alignments)
        reading.first() += alignment == Qt::AlignLeft ? '<' : alignment == Qt::AlignRight ? '>' : '^';
    for (const QStringList &row : table.rows) {
        reading.append(QString());
        for (const QString &cell : row)
            reading.last() += '[' + readingOfInline(cell) + ']';
    }
    return reading;
}

// What a reader sees, one entry for each line.
static QStringList readingOf(const QString &message)
{
    QStringList reading;
    for (const ReplyPiece &piece : ReplyPiece::of(message)) {
        // Code becomes a single entry with its line breaks inside, unlike prose and tables, which
        // give an entry for each line or row.
        if (piece.code)
            reading.append("CODE " + piece.title() + ": " + piece.body());
        if (piece.table)
            reading.append(readingOfTable(*piece.table));
        for (const ProseLine &line : piece.lines)
            reading.append(readingOfLine(line));
    }
    return reading;
}

// Qt Test calls a slot once for each row that the slot with the same name and the ending _data has
// added.
class MarkdownTest : public QObject
{
    Q_OBJECT

private slots:
    void readsAsModelsWriteIt_data()
    {
        QTest::addColumn<QString>("message");
        QTest::addColumn<QStringList>("reading");
        // The typed parameters turn the literals into QString and QStringList. The streamed values
        // must have the types and the order of the columns added above.
        const auto row = [](const char *name, const QString &message, const QStringList &reading) {
            QTest::newRow(name) << message << reading;
        };

        row("only blanks", " \n\t\n", {});
        row("code between prose", "\nIntro\n\n```js\nlet a = 1\n```\n\nOutro\n",
            {"Intro", "CODE js: let a = 1", "Outro"});
        // A fence is closed by the same character in a run at least as long as the opening one.
        // Three backticks and four tildes therefore stay in the body, and five backticks end it.
        row("nested fences", "````md\n```js\na\n```\n~~~~\n`````\nb", {"CODE md: ```js\na\n```\n~~~~", "b"});
        row("a fence with words closes nothing", "```\na\n``` end\n```  ", {"CODE Plain text: a\n``` end"});
        // Without a closing fence the code runs to the end of the message and keeps its last line
        // break, which a closed block drops.
        row("half-written code", "```TEXT\na\n```js\n", {"CODE Plain text: a\n```js\n"});
        row("only the opening fence", "a\n```Bash script", {"a", "CODE Bash: "});
        row("empty code", "```\n```\na", {"CODE Plain text: ", "a"});
        // Four blanks before a fence make it prose, while three still open code. The body keeps
        // its own indentation.
        row("indented fences", "a\n    ```\n   ```\n  b\n ```", {"a", "    ```", "CODE Plain text:   b"});
        // The fences are indented too far to start a code piece, yet the lines between them stay
        // literal: no bold, no italics across the two stars, no table. Styles are read again after
        // the closing fence.
        row("code in a list", "1. *a*\n    ```sh\n    rm __b__ *.c *.d\n    e|f\n    -|-\n    ```\n*g*",
            {"ITEM 0 1. {italic|a}", "    ```sh", "    rm __b__ *.c *.d", "    e|f", "    -|-", "    ```",
                "{italic|g}"});
        // The words after a backtick fence may hold no backtick, so the first line is inline code.
        // A tilde fence has no such limit, and its title here is the backtick.
        row("backticks after a fence", "```a```\n~~~`\nb", {"{code|a}", "CODE `: b"});
        row("every line break", "a\r\nb\rc\u2028d\ve\n```\r\nf\r\ng\r\n```\r\n",
            {"a", "b", "c", "d", "e", "CODE Plain text: f\r\ng"});

        // Empty lines in prose are not merged: two of them give two gaps. Those beside a code
        // block vanish, as the row with code between prose shows.
        row("gaps", "a\n\n\nb", {"a", "GAP", "GAP", "b"});
        // One blank after the signs belongs to the heading mark. A second one stays in the text,
        // hence the two blanks after HEADING.
        row("headings", "# A\n####  *B*", {"HEADING A", "HEADING  {italic|B}"});
        row("no headings", "##### A\n##B\n # C\n#", {"##### A", "##B", " # C", "#"});
        row("rules", "---\n***\n ---\n- - -", {"RULE", "RULE", " ---", "ITEM 0 • - -"});
        // Indentation is kept as a count of blanks, and the three bullet signs become one. Numbers
        // keep their own mark and may have nine digits; the next row shows that ten make prose.
        row("lists", "- [ ] a\n    *   b\n            + c\n12. d\n123456789) e",
            {"ITEM 0 • [ ] a", "ITEM 4 • b", "ITEM 8 • c", "ITEM 0 12. d", "ITEM 0 123456789) e"});
        row("no lists", "-a\n- \n\t- b\n1234567890. c\n1.5 d", {"-a", "- ", "\t- b", "1234567890. c", "1.5 d"});
        row("quotes", "> > a\n>\n> b\n>c", {"QUOTE > a", "QUOTE ", "QUOTE b", ">c"});

        row("styles", "**a** *b* ***c*** ~~d~~ `e` **`f`** _(g)_",
            {"{strong|a} {italic|b} {strong italic|c} {struck|d} {code|e} {strong code|f} {italic|(g)}"});
        row("half-written styles", "**a and [b](http://c and `d", {"**a and [b](http://c and `d"});
        row("signs in words and sums", "snake_case_name, 2 * 3 * 4", {"snake_case_name, 2 * 3 * 4"});
        // U+202E would make the rest of the name run from right to left and look like another file
        // type, so a replacement character stands in its place.
        row("a name that reads backwards", "open `a\u202Egpj.exe`", {"open {code|a\uFFFDgpj.exe}"});
        // Two single tildes in one line could be taken for a pair that strikes out the text
        // between them. They have to stay as written.
        row("single tildes", "(~5 ms) or (~9 ms) in ~/a", {"(~5 ms) or (~9 ms) in ~/a"});
        row("single tildes beside a struck word", "~~a~~ (~5 ms) or (~9 ms) `~b` https://c.org/~d \\~",
            {"{struck|a} (~5 ms) or (~9 ms) {code|~b} {https://c.org/~d|https://c.org/~d} ~"});
        row("markup in a code span", "`**a** <b> &amp;` ``b`c``", {"{code|**a** <b> &amp;} {code|b`c}"});
        row("blanks and backslashes stay", "a\n  b  \\*c\\*  \nd\\\ne", {"a", "  b  *c*  ", "d\\", "e"});
        // Offsets count UTF-16 units. The owl takes two, so counting characters would put the
        // braces in the wrong place.
        row("characters of two units", "🦉 **é🦉** a", {"🦉 {strong|é🦉} a"});
        // Entities for a line break, for a number beyond U+10FFFF and for an unknown name stay as
        // written.
        row("entities", "&lt;&amp;&#233;&#x1F989; &#10; &#x110000; &owl;", {"<&é🦉 &#10; &#x110000; &owl;"});
        // Decoding happens once: &amp;lt; becomes &lt; and not a bare < sign.
        row("rarer entities", "&euro;&check;&Afr;&le; &LT;&quot; &NewLine; &amp;lt;", {"€✓𝔄≤ <\" &NewLine; &lt;"});
        row("HTML", "<b>x</b> & y <img src=\"a.png\"> <!-- z -->", {"<b>x</b> & y <img src=\"a.png\"> <!-- z -->"});
        row("a picture", "![an owl](http://127.0.0.1:9/x)", {"an owl"});
        // A link whose text changes style gives two spans with the same target. An empty target
        // leaves plain text.
        row("links", "[**a** b](HTTPS://a.org/?x=1&amp;y=2) [c]()",
            {"{strong https://a.org/?x=1&y=2|a}{https://a.org/?x=1&y=2| b} c"});
        row("bare links", "https://a.org/b, www.c.org.",
            {"{https://a.org/b|https://a.org/b}, {http://www.c.org|www.c.org}."});
        row("quoted addresses", "“Read https://a.org”, “see www.c.org/d.”",
            {"“Read {https://a.org|https://a.org}”, “see {http://www.c.org/d|www.c.org/d}.”"});
        // Underscores inside an address are no emphasis. A closing bracket belongs to the address
        // only if its partner does, so b_(c) is whole while the outer bracket stays outside.
        row("addresses with marks in them",
            "(https://a.org/__init__.py), **https://a.org/b_(c)/é**! `https://a.org/_d_`",
            {"({https://a.org/__init__.py|https://a.org/__init__.py}), "
             "{strong https://a.org/b_(c)/é|https://a.org/b_(c)/é}! {code|https://a.org/_d_}"});
        // Where the text of a link is itself an address, the target in round brackets wins. A
        // quoted title is dropped and does not become a link.
        row("addresses of links",
            "[https://a.org/_b_](https://c.org/_d_) [e]( https://f.org \"https://g.org\") www.h.org",
            {"{https://c.org/_d_|https://a.org/_b_} {https://f.org|e} {http://www.h.org|www.h.org}"});
        // Full-width punctuation ends a bare address, but inside the brackets of a link it is part
        // of the target.
        row("addresses without blanks around them",
            "见https://a.org/东京，（www.b.org）、http://localhost:1。[c](https://d.org/，)",
            {"见{https://a.org/东京|https://a.org/东京}，（{http://www.b.org|www.b.org}）、"
             "{http://localhost:1|http://localhost:1}。{https://d.org/，|c}"});
        row("a server on this computer", "(http://localhost:80/a_b?c=1), **http://localhost:81**. `http://localhost`",
            {"({http://localhost:80/a_b?c=1|http://localhost:80/a_b?c=1}), "
             "{strong http://localhost:81|http://localhost:81}. {code|http://localhost}"});
        row("links to no web page", "[a](file:///etc/passwd) [b](javascript:x) [c](src/c.js) <mailto:d@e.org>",
            {"a b c mailto:d@e.org"});
        // The target disappears from the text, so a star in it must not pair with a star further
        // on in the prose.
        row("marks in the target of a link", "[a](src/*.c) or lib/*.c, *[b](_c)* d_, [e](~~f) ~~g~~ `[h](*i)`",
            {"a or lib/*.c, {italic|b} d_, e {struck|g} {code|[h](*i)}"});
        row("a definition defines nothing", "[a]: b\n[a]", {"[a]: b", "[a]"});

        row("a table", "a\n| b | **c** | d |\n|:--|:-:|-:|\n| 1 |\n2|3|4\n\ne",
            {"a", "TABLE <^>", "[b][{strong|c}][d]", "[1][][]", "[2][3][4]", "GAP", "e"});
        // Short rows are filled up with empty cells, but a row with more cells than the header
        // ends the table and becomes prose.
        row("too many cells end it", "a|b\n-|-\n1|2|3", {"TABLE <<", "[a][b]", "1|2|3"});
        row("no separators", "a|b\n-|-|-\n\na|b\n==|:\n\na|b\n---",
            {"a|b", "-|-|-", "GAP", "a|b", "==|:", "GAP", "a|b", "RULE"});
        row("pipes in code and escaped", "a|b\n-|-\n`c | d`|e \\| f\n``g`|``|`h\\|i`",
            {"TABLE <<", "[a][b]", "[{code|c | d}][e | f]", "[{code|g`|}][{code|h|i}]"});
        // In the header the first backslash escapes the second, so the pipe still divides. In the
        // last line the pipe itself is escaped, which leaves no divider and ends the table.
        row("other escapes in cells", "a\\\\|\\*b\\*\n-|-\nc \\| d", {"TABLE <<", "[a\\][*b*]", "c | d"});
        row("a lone backtick", "a|b|c\n-|-|-\n| ` | d | ``e`` |", {"TABLE <<<", "[a][b][c]", "[`][d][{code|e}]"});
        row("a half-written table", "| a | b |\n|---|---|\n|", {"TABLE <<", "[a][b]", "|"});
        row("a table in code", "```\na|b\n-|-\n```", {"CODE Plain text: a|b\n-|-"});
    }
    void readsAsModelsWriteIt()
    {
        QFETCH(QString, message);
        QFETCH(QStringList, reading);
        QCOMPARE(readingOf(message), reading);
    }

    // Short rows are padded to the width of the header, so a few characters could ask for many
    // cells. With 5,000 columns, a header and three rows reach 20,000 cells; the two rows left
    // over become prose. A header of 20,001 columns makes no table at all.
    void aFewBytesCannotMakeAHugeTable()
    {
        const auto wide = [](int columns) {
            return QString("a|").repeated(columns) + '\n' + QString("-|").repeated(columns);
        };
        const QList<ReplyPiece> pieces = ReplyPiece::of(wide(5'000) + QString("\nb|").repeated(5));
        QCOMPARE(pieces.size(), 2);
        QCOMPARE(pieces[0].table->rows.size(), 4);
        QCOMPARE(readingOfLine(pieces[1].lines.value(1)), "b|");
        QVERIFY(!ReplyPiece::of(wide(20'001)).first().table);
    }

    // Adding text may change the last piece but none before it, so finished pieces need not be
    // rebuilt while a reply arrives.
    void keepsItsCutsWhileALongReplyGrows()
    {
        QString message;
        QList<ReplyPiece> before;
        for (int line = 0; line < 250; ++line) {
            message += QString::number(line) + QString(line < 200 ? 5 : 1000, u'a') + '\n';
            const QList<ReplyPiece> pieces = ReplyPiece::of(message);
            // On the first pass there are no earlier pieces, and the bound keeps the count from
            // becoming -1.
            const qsizetype finished = std::max<qsizetype>(before.size() - 1, 0);
            QCOMPARE(pieces.first(finished), before.first(finished));
            before = pieces;
        }
        // Without several cuts the loop above would have compared next to nothing.
        QVERIFY(before.size() > 4);
        QCOMPARE(readingOf(message).join('\n') + '\n', message);
    }

    void marksWhatContinuesABlock()
    {
        QList<bool> continues;
        // The pieces are prose, table, prose, code and table. The table and the prose after it
        // carry on the text before them; a code block breaks the chain, for itself and for what
        // follows it.
        for (const ReplyPiece &piece : ReplyPiece::of("a\nb|c\n-|-\nd\n```\n```\ne|f\n-|-"))
            continues.append(piece.continues);
        QCOMPARE(continues, (QList{false, true, true, false, false}));
    }

    void writesCodeBackInItsOwnFences()
    {
        const QString fenced = "````md x\n```\n````\n";
        // The snippet is copied because the parsed list is a temporary that is gone after this
        // statement.
        const ReplyBlock::Snippet code = *ReplyBlock::parse(fenced).first().code;
        QCOMPARE(code.appendedTo(""), fenced);
        QCOMPARE(code.appendedTo("Look:"), "Look:\n" + fenced);
        QCOMPARE(code.appendedTo("Look:\n"), "Look:\n" + fenced);
    }

    void codeAmongProseReadsAsItWasWritten()
    {
        // Four tildes open the block, so the three near the end are content. The other lines would
        // be headings, items, links or tables if they were read as Markdown.
        const QStringList code{"~~~~py_3_", "# a*b*c", "    __init__(`x`, \"\\.\")",
            "- ~~[a](b)~~ &lt; <https://x.example>", "1. www.x.example", "2) http://localhost", "+ a", "> b", "---",
            "a | b", "- | -", "~~~", "**c**", "~~~~"};
        QStringList reading;
        // value(0) returns a copy that lives as long as the loop. A reference into the temporary
        // list would not.
        for (const ProseLine &line : ReplyPiece::ofProse("*a*\n" + code.join('\n') + "\n*b*").value(0).lines)
            reading.append(readingOfLine(line));
        QCOMPARE(reading, QStringList("{italic|a}") << code << "{italic|b}");
    }

    void fitsTheWidestColumnToTheRoom()
    {
        // A fraction is rounded up: 59.2 and 60 both give 63. The wide column gives way, and the
        // three add up to 560 of the 600.
        QCOMPARE(ReplyTable::columnWidths({40, 500, 59.2}, 600), (QList<double>{43, 454, 63}));
        QCOMPARE(ReplyTable::columnWidths({40, 500, 60}, 250), (QList<double>{43, 150, 63}));
        // With no room at all the narrow column still gets 32, and one of the two wide ones goes
        // down to 150.
        QCOMPARE(ReplyTable::columnWidths({1, 300, 400}, 0), (QList<double>{32, 150, 280}));
    }
};

QTEST_APPLESS_MAIN(MarkdownTest)
#include "MarkdownTest.moc"
