#include "engine/backend/checkStatus.h"

#include "base/Problem.h"

#include <QTest>

class CheckStatusTest : public QObject
{
    Q_OBJECT

private slots:
    void explainsTheStatus_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("hasRetryAfter");
        QTest::addColumn<std::optional<Effort>>("effort");
        QTest::addColumn<QString>("beginning");
        const std::optional<Effort> none;
        QTest::newRow("signed out") << 401 << false << none << "Sign in again";
        QTest::newRow("too much for the account") << 402 << false << none << "Free allowance used.";
        QTest::newRow("medium") << 402 << false << std::optional(Effort::medium) << "Free allowance used.";
        QTest::newRow("high") << 402 << false << std::optional(Effort::high) << "Not enough free allowance";
        QTest::newRow("too long") << 413 << false << none << "This chat is longer than the model can read.";
        QTest::newRow("limit") << 429 << false << none << "Usage limit reached.";
        QTest::newRow("too fast") << 429 << true << none << "Too many requests at once.";
        QTest::newRow("busy") << 503 << true << none << "DeepSeek is busy.";
        QTest::newRow("down") << 503 << false << none << "The AI service is temporarily";
        QTest::newRow("down for a while") << 502 << true << none << "The AI service is temporarily";
        QTest::newRow("a success that has no body") << 204 << false << none << "Brindlark returned HTTP 204.";
    }
    void explainsTheStatus()
    {
        QFETCH(int, status);
        QFETCH(bool, hasRetryAfter);
        QFETCH(std::optional<Effort>, effort);
        QFETCH(QString, beginning);
        try {
            checkStatus(status, hasRetryAfter, effort);
            QFAIL("No problem.");
        } catch (const Problem &problem) {
            QVERIFY2(problem.sentence().startsWith(beginning), problem.what());
        }
    }

    void letsSuccessPass() { checkStatus(200, false); }

    void rewordsOnlyTheKnownFailures()
    {
        QCOMPARE(rewordedFailure(busyProvider, true, true), busyProvider);
        QCOMPARE(rewordedFailure(busyProvider, true, false), "DeepSeek was busy. You can try again now.");
        QCOMPARE(rewordedFailure(busyProvider, false, true), "DeepSeek was busy.");
        for (const QString gateway : {"Brindlark returned HTTP 504.", "Morvikhub returned HTTP 502."})
            QCOMPARE(rewordedFailure(gateway, true, false), "The model service is temporarily unavailable.");
        for (const QString &other : QStringList{"Brindlark returned HTTP 500.", busyProvider + ' '})
            QCOMPARE(rewordedFailure(other, false, false), other);
    }
};

QTEST_GUILESS_MAIN(CheckStatusTest)
#include "CheckStatusTest.moc"
