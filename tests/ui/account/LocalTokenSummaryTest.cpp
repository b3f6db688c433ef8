#include "tests/TestWindow.h"
#include "workspace/account/UserAccount.h"

class LocalTokenSummaryTest : public QObject
{
    Q_OBJECT

private slots:
    void takesRoomFromTheFirstReplyOn()
    {
        TestWindow test;
        const auto summary = test.show("LocalTokenSummary { width: 420 }",
            {{"tokens", QVariant::fromValue(test.workspace.account()->tokenUse())}});

        QCOMPARE(summary->height(), 0);
        test.services.tokens.add({.input = 1'000'000, .output = 100'000, .cached = 400'000});
        QTRY_VERIFY(summary->height() > 40);
    }
};

QTEST_MAIN(LocalTokenSummaryTest)
#include "LocalTokenSummaryTest.moc"
