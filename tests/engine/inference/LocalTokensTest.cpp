#include "engine/inference/LocalTokens.h"

#include <QTest>

class LocalTokensTest : public QObject
{
    Q_OBJECT

private slots:
    void addsWhatIsPlausible()
    {
        LocalTokens tokens;
        tokens.add({.input = 100});
        tokens.add({.input = 2'000'001, .output = 1});
        tokens.add({.input = 1, .output = -1});
        QCOMPARE(tokens.input(), 0);

        tokens.add({.input = 100, .output = 50, .cached = 150});
        QCOMPARE(tokens.input(), 100);
        QCOMPARE(tokens.output(), 50);
        QCOMPARE(tokens.measured(), 0);
    }

    void estimatesThePrice()
    {
        LocalTokens tokens;
        tokens.add({.input = 1'000'000, .output = 100'000, .cached = 400'000});
        QCOMPARE(tokens.estimatedUSD(), 0.3024);
        QCOMPARE(tokens.cached(), 400'000);
        QCOMPARE(tokens.measured(), 1'000'000);
    }
};

QTEST_GUILESS_MAIN(LocalTokensTest)
#include "LocalTokensTest.moc"
