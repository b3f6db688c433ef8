#include "engine/changes/Diff.h"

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
};

QTEST_GUILESS_MAIN(DiffTest)
#include "DiffTest.moc"
