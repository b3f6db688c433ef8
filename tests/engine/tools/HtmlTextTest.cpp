/*
 * Checks htmlText in three ways: against one page with a known answer, against a slow model made
 * of regular expressions on 20,000 random pages, and on pages of about a million characters whose
 * tags stay open. The model defines the right answer, and the last check makes sure that the
 * scanner gets there in one go.
 */
#include "engine/tools/htmlText.h"

#include <QRandomGenerator>
#include <QRegularExpression>
#include <QTest>

using namespace Qt::StringLiterals;

// Says plainly what the scanner must do, and would take minutes on a hostile page.
static QString byReplacing(QString html)
{
    // With this option \s also matches the no-break space and \b counts é as a letter, both of
    // which occur among the random pieces.
    constexpr auto unicode = QRegularExpression::UseUnicodePropertiesOption;
    static const QRegularExpression unread(R"((?is)<(script|style|svg)\b[^>]*>.*?</\1>)", unicode);
    static const QRegularExpression tag("<[^>]+>"), space(R"(\s+)", unicode);
    html.remove(unread).replace(tag, " ").replace(space, " ");
    // The ampersand comes last, so that "&amp;lt;" ends as "&lt;" and isn't read a second time as
    // "<".
    return html.replace("&lt;", "<").replace("&gt;", ">").replace("&amp;", "&");
}

class HtmlTextTest : public QObject
{
    Q_OBJECT

private slots:
    void keepsWhatIsRead()
    {
        // The script goes with its content, but the style element is never closed, so only its tag
        // goes and the "b" stays.
        QCOMPARE(htmlText("<h1>Owls</h1>\n<SCRIPT a>\nif (a < b) {}</script><p>1 &lt; 2 &amp;lt; &quot;</p><style>b"),
            " Owls 1 < 2 &lt; &quot; b");
    }

    void agreesWithTheReplacementsOnOddPages()
    {
        const QStringList pieces{"<", ">", "<>", "</", "<script", "<Style", "<svg", "<svg>", "<script>", "</script>",
            "</STYLE>", "</svg>", "</svg", "<p>", "<!--", " ", "\r\n", "\u00a0", "&", "&amp;", "&lt;", "&g", "t;",
            "lt;", "a", "é", "_", "-", "🦉", "𝒜"};
        // The fixed seed gives the same pages in each run, so a failure can be repeated.
        QRandomGenerator random(1);
        for (int page = 0; page < 20'000; ++page) {
            QString html;
            for (int count = random.bounded(14); count > 0; --count)
                html += pieces[random.bounded(int(pieces.size()))];
            QVERIFY2(htmlText(html) == byReplacing(html), qPrintable(html));
        }
    }

    // Searching the rest of the page again for each piece would outlast the time that a test has.
    void endsSoonOnHostileMarkup()
    {
        for (const QString &piece : {u"<svg"_s, u"<"_s, u"<svg></svg"_s}) {
            const QString html = piece.repeated(1'000'000 / piece.size());
            QVERIFY(htmlText(html).size() <= html.size());
            // One final bracket turns the whole page into a single tag or a closed svg element, so
            // nothing but space may remain.
            QVERIFY(htmlText(html + '>').trimmed().isEmpty());
        }
    }
};

QTEST_GUILESS_MAIN(HtmlTextTest)
#include "HtmlTextTest.moc"
