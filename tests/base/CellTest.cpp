#include "base/Cell.h"

#include <QTest>

using namespace Qt::StringLiterals;

class CellTest : public QObject
{
    Q_OBJECT

private slots:
    void putsEachCharacterOnTheGrid_data()
    {
        QTest::addColumn<QString>("line");
        // A letter for each cell's kind, and a dot for each further column that it takes.
        QTest::addColumn<QString>("grid");
        QTest::newRow("tabs go to every fourth column") << "\tab\tcde\tf"
                                                        << "t...nnt.nnntn";
        QTest::newRow("Chinese and full width") << u"a\u732b\uff21"_s << "nw.w.";
        QTest::newRow("accent of its own") << u"abe\u0301x"_s << "nnnn";
        QTest::newRow("accent without a letter") << u"\u0301\t\u0301"_s << "mt..m";
        QTest::newRow("family") << u"\U0001F468\u200d\U0001F469\u200d\U0001F467x"_s << "w.n";
        QTest::newRow("skin tone, and a sign as emoji") << u"\U0001F44D\U0001F3FD\u2764\ufe0f"_s << "w.w.";
        QTest::newRow("two flags") << u"\U0001F1E9\U0001F1EA\U0001F1EB\U0001F1F7"_s << "w.w.";
        QTest::newRow("controls") << u"\x1b[0m\r\x7f\u0085\u2028"_s << "mnnnmmmm";
        QTest::newRow("direction, and no width") << u"a\u202eb\u200b\u200dc\u3164\U000E0041"_s << "nmnmmnmm";
        QTest::newRow("joiners of India")
            << u"\u0915\u094d\u200d\u200d\u09b0\u200d\u09cd\U00011107\U00011133\u200c"_s << "nmnn";
        QTest::newRow("Persian, parted") << u"\u06cc\u200c\u0631"_s << "nn";
        QTest::newRow("parts nothing") << u"\u0631\u200c\u06cc\u200c\u200ca\u06cc\u200d\u06cc\u200c"_s << "nmnmmnnmnm";
        QTest::newRow("one variant each") << u"\u845b\U000E0100\U000E0101 \U000E0142a\ufe01\u034f"_s << "w.mnmnmm";
        QTest::newRow("half a pair") << QString(QChar(0xd83d)) + "a" << "mn";
        QTest::newRow("a heap of accents") << "a" + QString(33, u'\u0301') << "nmm";
    }
    void putsEachCharacterOnTheGrid()
    {
        QFETCH(QString, line);
        QString cells;
        for (Cell cell = Cell::at(line, 0, 0); !cell.isEnd(); cell = cell.next(line))
            cells += QChar("nwtm"[cell.kind]) + QString(cell.width - 1, u'.');
        QTEST(cells, "grid");

        Cell skipping = Cell::at(line, 0, 0);
        while (!skipping.isEnd())
            skipping = skipping.lastOfAsciiRun(line, line.size()).next(line);
        QCOMPARE(skipping.column, cells.size());
    }

    void nothingHidesBehindAGap_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("shown");
        const QString blanks(99, u' ');
        QTest::newRow("blanks") << "ls" + blanks.repeated(30) + "; rm a" << u"ls ⋯ 2,970 blanks ⋯ ; rm a"_s;
        QTest::newRow("line breaks") << "ls" + QString(5, u'\n') + "rm a" << u"ls\n⋯ 5 line breaks ⋯\nrm a"_s;
        QTest::newRow("rows of blanks") << "ls" + blanks + "\n" + blanks + "rm a" << u"ls\n⋯ 199 blanks ⋯\nrm a"_s;
        QTest::newRow("rarer blanks") << "ls" + u"\u3000\u2800"_s.repeated(50) + "rm a" << u"ls ⋯ 100 blanks ⋯ rm a"_s;
        QTest::newRow("a script") << "if a\n\n\n\n        b\t# c"
                                  << "if a\n\n\n\n        b\t# c";
    }
    void nothingHidesBehindAGap()
    {
        QFETCH(QString, text);
        QTEST(withGapsMarked(text), "shown");
    }
};

QTEST_GUILESS_MAIN(CellTest)
#include "CellTest.moc"
