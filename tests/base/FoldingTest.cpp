#include "base/Folding.h"

#include <QTest>

using namespace Qt::StringLiterals;

class FoldingTest : public QObject
{
    Q_OBJECT

private slots:
    void leadsBackToTheOriginal_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("marked");
        QTest::newRow("case and accent") << "CAFE"
                                         << "Le Café noir"
                                         << "Le [Café] noir";
        QTest::newRow("accent in the query") << "café"
                                             << "CAFE, cafe"
                                             << "[CAFE], cafe";
        QTest::newRow("accents of their own") << "cafe"
                                              << "e\u0301e\u0301 Cafe\u0301\u0323!"
                                              << "e\u0301e\u0301 [Cafe\u0301\u0323]!";
        QTest::newRow("letters that grow") << "strasse"
                                           << "ßß Straße"
                                           << "ßß [Straße]";
        QTest::newRow("half of such a letter") << "se"
                                               << "Maße"
                                               << "Ma[ße]";
        QTest::newRow("final sigma") << "ΟΔΟΣ"
                                     << "η οδός"
                                     << "η [οδός]";
        QTest::newRow("dotted capital") << "istanbul"
                                        << "İstanbul"
                                        << "[İstanbul]";
        QTest::newRow("stroke") << "lodz"
                                << "in Łódź"
                                << "in [Łódź]";
        QTest::newRow("after an emoji") << "owl"
                                        << "🦉 OWL"
                                        << "🦉 [OWL]";
        QTest::newRow("another syllable") << "하"
                                          << "한"
                                          << "한";
        QTest::newRow("voiced kana") << "か"
                                     << "が"
                                     << "が";
        QTest::newRow("only an accent") << "\u0301"
                                        << "e\u0301"
                                        << "e\u0301";
        QTest::newRow("empty text") << "a"
                                    << ""
                                    << "";
    }
    void leadsBackToTheOriginal()
    {
        QFETCH(QString, query);
        QFETCH(QString, text);
        QFETCH(QString, marked);
        if (const std::optional<Folding::Hit> hit = Folding::find(query, text))
            text.insert(hit->start + hit->length, u']').insert(hit->start, u'[');
        QCOMPARE(text, marked);
    }

    void foldsTextsThatGrowAndShrink()
    {
        QCOMPARE(Folding::folded(u"ẞﬃe\u0301"_s.repeated(500)), u"ssffie"_s.repeated(500));
    }
};

QTEST_GUILESS_MAIN(FoldingTest)
#include "FoldingTest.moc"
