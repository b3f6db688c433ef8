#include "engine/inference/LocalTokens.h"

#include "engine/inference/TokenSummary.h"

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

    void sumsUpForTheUser()
    {
        const QLocale english(QLocale::English), german(QLocale::German);
        LocalTokens tokens;
        tokens.add({.input = 0, .output = 10});
        QCOMPARE(tokenSummary(tokens, english).size(), 0);
        tokens.add({.input = 100});
        tokens.add({.input = 100, .output = 0});
        QCOMPARE(tokenSummary(tokens, english).size(), 2);
        QCOMPARE(tokenSummary(tokens, english)[1].value, "< $0.0001");

        LocalTokens more;
        more.add({.input = 1'000'000, .output = 100'000, .cached = 400'000});
        QCOMPARE(tokenSummary(more, english)[0].value, "1,000,000 input · 100,000 output tokens");
        QCOMPARE(tokenSummary(more, english)[1].value, "$0.3024");
        QCOMPARE(tokenSummary(more, english)[2].value, "40%");
        QCOMPARE(tokenSummary(more, german)[2].value, "40\u00a0%");
    }
};

QTEST_GUILESS_MAIN(LocalTokensTest)
#include "LocalTokensTest.moc"
