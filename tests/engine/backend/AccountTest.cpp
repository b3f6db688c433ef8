#include "engine/backend/Account.h"

#include "base/JsonReader.h"
#include "base/JsonWriter.h"

#include <QTest>

using namespace std::chrono_literals;

static constexpr TimePoint now{1'000s};

class AccountTest : public QObject
{
    Q_OBJECT

private slots:
    void saysWhatIsLeft_data()
    {
        QTest::addColumn<bool>("metered");
        QTest::addColumn<qint64>("used");
        QTest::addColumn<qint64>("limit");
        QTest::addColumn<QString>("label");
        QTest::newRow("counted") << false << 60LL << 100LL << "40 of 100 left";
        QTest::newRow("counted, more than allowed") << false << 120LL << 100LL << "0 of 100 left";
        QTest::newRow("metered, more than allowed") << true << 120LL << 100LL << "0% left";
        QTest::newRow("a last bit") << true << 999LL << 1000LL << "<1% left";
        QTest::newRow("half a percent") << true << 995LL << 1000LL << "1% left";
        QTest::newRow("negative") << true << -5LL << 100LL << "100% left";
        QTest::newRow("no limit") << true << 0LL << 0LL << "0% left";
    }
    void saysWhatIsLeft()
    {
        QFETCH(bool, metered);
        QFETCH(qint64, used);
        QFETCH(qint64, limit);
        const Usage usage{.metered = metered, .used = used, .limit = limit};
        QTEST(usage.balanceLabel(), "label");
    }

    void warnsAsTheLimitComesNear_data()
    {
        using enum Usage::MeterColor;
        QTest::addColumn<qint64>("used");
        QTest::addColumn<qint64>("limit");
        QTest::addColumn<Usage::MeterColor>("color");
        QTest::newRow("no limit known") << 0LL << 0LL << red;
        QTest::newRow("15 % left") << 85LL << 100LL << red;
        QTest::newRow("16 % left") << 84LL << 100LL << yellow;
        QTest::newRow("40 % left") << 60LL << 100LL << yellow;
        QTest::newRow("41 % left") << 59LL << 100LL << green;
        QTest::newRow("more than all used") << 120LL << 100LL << red;
        QTest::newRow("less than nothing used") << -3LL << 100LL << green;
        QTest::newRow("beyond 32 bits") << 1LL << (1LL << 32) << green;
    }
    void warnsAsTheLimitComesNear()
    {
        QFETCH(qint64, used);
        QFETCH(qint64, limit);
        const Usage usage{.used = used, .limit = limit};
        QTEST(usage.remainingColor(), "color");
    }

    void showsOnlyWindowsThatCount()
    {
        const Usage week{.window_hours = 168, .used = 1, .limit = 10};
        const Usage past{.window_hours = 5, .used = 1, .limit = 10, .reset_at = 1000};
        const Usage other{.window_hours = 5, .used = 2, .limit = 10};
        Usage usage{.metered = true, .windows = {{week, past, other}}, .used = 3, .limit = 10};

        Usage shown = week;
        shown.metered = true;
        QCOMPARE(usage.displayWindows(now), QList{shown}); // The first of five hours is over, and it alone counts.
        usage.windows = {{past}};
        QCOMPARE(usage.displayWindows(now), QList{usage});
        usage.windows = {{week}};
        usage.metered = false;
        QCOMPARE(usage.displayWindows(now), QList{usage});
    }

    void hasABalanceUntilItBeginsAnew()
    {
        Account account;
        QVERIFY(!account.balance(now));
        account.usage = Usage{.used = 1, .limit = 10, .reset_at = 1000.5};
        QCOMPARE(account.balance(now), account.usage);
        account.usage->reset_at = 1000;
        QVERIFY(!account.balance(now));
        account.usage = Usage{.limit = 0};
        QVERIFY(!account.balance(now));
    }

    void isStoredUnderTheNamesOfTheBackend()
    {
        const QByteArray json = R"({"working_banner":true,"token":"t","plan":"free",)"
                                R"("usage":{"windows":[{"window_hours":5,"used":1,"limit":2}],"used":3,"limit":4}})";
        QCOMPARE(toJson(fromJson<Account>(json)), json);
        QVERIFY_THROWS_EXCEPTION(JsonError, fromJson<Account>(R"({"plan":"free"})"));
    }
};

QTEST_GUILESS_MAIN(AccountTest)
#include "AccountTest.moc"
