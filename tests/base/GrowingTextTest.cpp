#include "base/GrowingText.h"

#include <QTest>

class GrowingTextTest : public QObject
{
    Q_OBJECT

private slots:
    void growsApartFromItsCopies()
    {
        const QString piece(1'000, 'x');
        GrowingText text;
        QString expected;
        QList<GrowingText> copies;
        QStringList expectedCopies;
        for (int i = 0; i < 50; ++i) {
            copies.append(text);
            expectedCopies.append(expected);
            text += piece + QString::number(i);
            expected += piece + QString::number(i);
        }
        QCOMPARE(QString(text), expected);
        QCOMPARE(text.size(), expected.size());
        for (int i = 0; i < copies.size(); ++i)
            QCOMPARE(QString(copies[i]), expectedCopies[i]);
    }

    void isTheSameInOtherPieces()
    {
        const QString start(16'000, 'a'), end(16'000, 'b');
        GrowingText text = start;
        text += end;
        QVERIFY(text == start + end);
        QVERIFY(text != end + start);
        QVERIFY(text != start);
        QVERIFY(GrowingText() == "");
    }
};

QTEST_GUILESS_MAIN(GrowingTextTest)
#include "GrowingTextTest.moc"
