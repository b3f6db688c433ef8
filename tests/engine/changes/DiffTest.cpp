#include "engine/changes/Diff.h"
#include "engine/changes/ReviewPatch.h"

#include <QTest>

class DiffTest : public QObject
{
    Q_OBJECT

private slots:
    void numbersTheRows_data()
    {
        using enum Change::Kind;
        QTest::addColumn<Change::Kind>("kind");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("numbers");
        QTest::newRow("each sign") << tracked << "@@ -4,3 +4,4 @@ f()\n a\n-b\n+c\n+d\n e"
                                   << ",4,5,5,6,7";
        QTest::newRow("file header") << tracked << "--- a\n+++ b\n@@ -9 +2 @@\n-a\n+b"
                                     << ",,,9,2";
        QTest::newRow("no sign") << tracked << "@@ -1 +1 @@\n+a\n\\ No newline\n\n+b"
                                 << ",1,,,2";
        QTest::newRow("spaces in the header") << tracked << "@@  -3   +7 @@\n a"
                                              << ",7";
        QTest::newRow("malformed, until the next")
            << tracked << "@@ -1 +1 @@\n a\n@@ -5 +5\n b\n@@ -x +5 @@\n c\n@@ -5 +5 @\n d\n@@ -8 +9 @@\n e"
            << ",1,,,,,,,,9";
        QTest::newRow("would overflow") << tracked << "@@ -1 +9223372036854775806 @@\n+a\n+b\n+c"
                                        << ",,,";
        QTest::newRow("beyond all numbers") << tracked << "@@ -99999999999999999999 +1 @@\n-a"
                                            << ",";
        QTest::newRow("just fits") << tracked << "@@ -1 +9223372036854775805 @@\n+a"
                                   << ",9223372036854775805";
        QTest::newRow("new file") << added << "+a\n+b\n"
                                  << "1,2,3";
        QTest::newRow("plain file") << preview << "@@ -7 +7 @@\n a"
                                    << "1,2";
    }
    void numbersTheRows()
    {
        QFETCH(Change::Kind, kind);
        QFETCH(QString, text);
        QStringList labels;
        for (const std::optional<qint64> number : Diff::lineNumbers(QStringView(text).split(u'\n'), kind))
            labels.append(number ? QString::number(*number) : QString());
        QTEST(labels.join(u','), "numbers");
    }

    void aPreviewBeginsBeforeTheFirstChange_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("row");
        QTest::newRow("after context") << "@@ -1 +1 @@\n a\n b\n c\n-d" << 3;
        QTest::newRow("right after the header") << "@@ -1 +1 @@\n+a" << 0;
        QTest::newRow("no change") << "@@ -1 +1 @@\n a\n b" << 0;
        QTest::newRow("a command comes first") << "rm -r src\n\n@@ -1 +1 @@\n a\n b\n+c" << 0;
    }
    void aPreviewBeginsBeforeTheFirstChange()
    {
        QFETCH(QString, text);
        QTEST(Diff::rowBeforeFirstChange(QStringView(text).split(u'\n')), "row");
    }

    // A row reads "id:number", its sign or "_", and its code. A fold reads "id:first..last".
    void makesTheRowsOfAReview_data()
    {
        using enum Change::Kind;
        QTest::addColumn<Change::Kind>("kind");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("rows");
        QTest::newRow("from the first line") << tracked << "--- a\n+++ b\n@@ -1,2 +1,2 @@\n a\n-b\n+c\n"
                                             << "3:1 a|4:2-b|5:2+c";
        QTest::newRow("folds") << tracked << "@@ -9 +12 @@\n a\n@@ -10 +13 @@\n b\n@@ -12 +15 @@\n c"
                               << "0:1..11|1:12 a|3:13 b|4:14..14|5:15 c";
        QTest::newRow("only removed") << tracked << "@@ -5 +4,0 @@\n--- a\n@@ -9 +8 @@\n b"
                                      << "0:1..4|1:5--- a|2:5..7|3:8 b";
        QTest::newRow("remarks") << tracked << "@@ -1 +1 @@\n+a\n\\ No newline\n\nPreview limited to 2"
                                 << "1:1+a|2:_\\ No newline|4:_Preview limited to 2";
        QTest::newRow("malformed header") << tracked << "@@ -1 +1 @@\n a\n@@ -5 +x @@\n b\n@@ -3 +3 @@\n c"
                                          << "1:1 a|4:2..2|5:3 c";
        QTest::newRow("a file that became a link")
            << tracked << "@@ -1 +0,0 @@\n-a\ndiff --git a/f b/f\n--- /dev/null\n+++ b/f\n@@ -0,0 +1 @@\n+b"
            << "1:1-a|6:1+b";
        QTest::newRow("message") << tracked << "+ Binary files differ"
                                 << "0:_+ Binary files differ";
        QTest::newRow("new file") << added << "+@@ -1 +9 @@\n+"
                                  << "0:1+@@ -1 +9 @@|1:2+";
        QTest::newRow("plain file") << preview << "-a\n"
                                    << "0:1_-a|1:2_";
    }
    void makesTheRowsOfAReview()
    {
        QFETCH(Change::Kind, kind);
        QFETCH(QString, text);
        QStringList rows;
        for (const ReviewPatch::Row &row : ReviewPatch::lines(text, kind)) {
            const QString number = row.number ? QString::number(*row.number) : QString();
            rows.append(QString::number(row.id) + ':' +
                        (row.hidden ? QString("%1..%2").arg(row.hidden->first).arg(row.hidden->end - 1)
                                    : number + (row.sign.isNull() ? QChar('_') : row.sign) + row.code.toString()));
        }
        QTEST(rows.join('|'), "rows");
    }
};

QTEST_GUILESS_MAIN(DiffTest)
#include "DiffTest.moc"
