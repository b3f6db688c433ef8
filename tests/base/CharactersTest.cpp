#include "base/Characters.h"
#include "base/NaturalOrder.h"

#include <QTest>

class CharactersTest : public QObject
{
    Q_OBJECT

private slots:
    void countsWhatPeopleSee()
    {
        const QString family = QStringLiteral("👨‍👩‍👧"), accent = QStringLiteral("e\u0301");
        const QString text = "a" + family + accent + "z";
        QCOMPARE(Characters::count(text), 4);
        QCOMPARE(Characters::count(""), 0);
        QCOMPARE(Characters::first(2, text), "a" + family);
        QCOMPARE(Characters::last(2, text), accent + "z");
        QCOMPARE(Characters::last(0, text), QString());
        QCOMPARE(Characters::first(4, text), text);
        QCOMPARE(Characters::last(9, text), text);
        QCOMPARE(Characters::first(1, accent + "z"), accent);
        QCOMPARE(Characters::first(2, "\r\nöz"), "\r\nö");
        QCOMPARE(Characters::first(2, "öäz"), "öä");
        QVERIFY(Characters::areMoreThan(3, text));
        QVERIFY(!Characters::areMoreThan(4, text));
    }

    void ordersNamesByTheirNumbers()
    {
        QVERIFY(comesBefore("page 9", "Page 10"));
        QVERIFY(!comesBefore("b", "A"));
    }
};

QTEST_GUILESS_MAIN(CharactersTest)
#include "CharactersTest.moc"
