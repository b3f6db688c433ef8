/*
 * Holds the scanners of FileSyntax against fixed examples and against the regular expressions in
 * SyntaxPatterns. compareWithPatterns() lets both render the same text and demands equal runs, for
 * real files and for up to 2,000 random texts in five languages. tokensOf() turns runs into
 * readable words such as "keyword if", for the examples and for the messages. The last test uses
 * texts of about two million characters, where the time taken must not grow with the square of the
 * length.
 */
#include "engine/files/FileSyntax.h"

#include "tests/engine/files/SyntaxPatterns.h"
#include "tests/RealFiles.h"

#include <QMetaEnum>
#include <QRandomGenerator>
#include <QTest>

static QStringList tokensOf(const QString &text, const QList<CodeSource::Run> &runs)
{
    QStringList tokens;
    for (const auto &[span, ink] : runs) {
        const QString name = QMetaEnum::fromType<CodeSource::Ink>().valueToKey(int(ink));
        tokens.append(name + ' ' + text.sliced(span.start, span.end - span.start));
    }
    return tokens;
}

class FileSyntaxTest : public QObject
{
    Q_OBJECT

    void compareWithPatterns(const QString &text, const QString &extension)
    {
        const QList<CodeSource::Run> scanned = FileSyntax::render(text, extension);
        const QList<CodeSource::Run> matched = SyntaxPatterns::render(text, extension);
        if (scanned == matched)
            return;
        qInfo() << extension << text.left(300);
        // Shows a difference in ink or text in readable form, and returns. The line after it is
        // reached if the words agree but the positions do not.
        QCOMPARE(tokensOf(text, scanned), tokensOf(text, matched));
        QFAIL("The same tokens lie in other places.");
    }

private slots:
    void coloursByExtension_data()
    {
        QTest::addColumn<QString>("extension");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QStringList>("tokens");
        const auto row = [](const char *name, const char *extension, const char *text, const QStringList &tokens) {
            QTest::newRow(name) << extension << text << tokens;
        };
        row("unknown language", "md", "const a = 1", {});
        row("no extension", "", "const a = 1", {});
        // Several rules fit here: "default" also stands before a colon, the first "String" before
        // a parenthesis, and the last one also begins with a capital. The earlier rule takes the
        // token.
        row("the first rule wins", "TSX", "default: String( print( a.b Array<String>",
            {"keyword default", "type String", "function print", "property b", "type Array", "tag String"});
        row("nothing inside a token", "go", "'if' /* for", {"string 'if'", "comment /* for"});
        row("script", "yml", "on: 3 # if", {"property on", "number 3", "comment # if"});
        // "#fff" counts as a number because three to eight hexadecimal digits follow the sign; the
        // "m" of "#main" is not one.
        row("style", "scss", "@media #main { top : #fff !important }",
            {"keyword @media", "tag #main", "property top", "number #fff", "keyword !important"});
        row("json", "Json", "{'a' : 'b', 'c': null}", {"property 'a'", "string 'b'", "property 'c'", "keyword null"});
        // The quoted ">" must not end the tag, and the style element in the comment must not be
        // opened.
        row("embedded", "svg", "<SCRIPT a='>'>if</script ><!--<style>-->",
            {"tag SCRIPT", "property a", "string '>'", "keyword if", "tag script", "comment <!--<style>-->"});
        row("xml embeds nothing", "xml", "<script>if</script>", {"tag script", "tag script"});
    }
    void coloursByExtension()
    {
        QFETCH(QString, extension);
        QFETCH(QString, text);
        QTEST(tokensOf(text, FileSyntax::render(text, extension)), "tokens");
    }

    void coloursRealFilesAsThePatternsDo()
    {
        for (const QString &file : {RealFiles::jquery, RealFiles::bootstrap, RealFiles::referencePage})
            compareWithPatterns(RealFiles::read(file), file.section('.', -1));
    }

    void coloursNonsenseAsThePatternsDo()
    {
        const QStringList pieces = QString("\"|'|`|\\|\n|\r| |/*|*/|/|#|<|>|<!--|-->|<script|<script>|</script>|<STYLE "
                                           "|</style >|</|.|:|=|(|$|-|+|_|@|!important|0|1|0x|e|E|em|m|px|s|fff|if|"
                                           "true|any|A|é|中|٣|𝒜|😀|\u00a0")
                                       .split('|');
        // The fixed seed gives the same texts in each run, so a failure can be repeated.
        QRandomGenerator random(1);
        // A failed QCOMPARE returns from compareWithPatterns() alone, so the loop has to ask for
        // itself.
        for (int round = 0; round < 2'000 && !QTest::currentTestFailed(); ++round) {
            // Few kinds of pieces in one text, so that they meet in every order.
            QStringList chosen;
            while (chosen.size() < 8)
                chosen.append(pieces[random.bounded(pieces.size())]);
            QString text;
            while (text.size() < 80)
                text += chosen[random.bounded(chosen.size())];
            for (const char *extension : {"js", "py", "css", "json", "html"})
                compareWithPatterns(text, extension);
        }
    }

    // Each of these would take hours if it were read again from every repetition.
    void readsEndlessTokensOnce_data()
    {
        QTest::addColumn<QString>("extension");
        QTest::addColumn<QString>("piece");
        QTest::newRow("unclosed elements") << "html"
                                           << "<script>";
        QTest::newRow("unclosed tags") << "html"
                                       << "<style '";
        QTest::newRow("escaped quotes") << "json"
                                        << "\\\"";
        QTest::newRow("escaped backquotes") << "js"
                                            << "\\`\n";
        QTest::newRow("one name") << "js"
                                  << "a$";
    }
    void readsEndlessTokensOnce()
    {
        QFETCH(QString, extension);
        QFETCH(QString, piece);
        const qsizetype count = 2'000'000 / piece.size();
        // Two repetitions are the smallest sample, because in "unclosed tags" the quote of the
        // second closes the string that the first opened. That makes 2 runs, a tag and a string,
        // so 250,000 repetitions have to make 2 × 250,000 / 2 = 250,000.
        const qsizetype runsOfTwo = FileSyntax::render(piece.repeated(2), extension).size();
        QCOMPARE(FileSyntax::render(piece.repeated(count), extension).size(), runsOfTwo * count / 2);
    }
};

QTEST_GUILESS_MAIN(FileSyntaxTest)
#include "FileSyntaxTest.moc"
