#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "tests/TestServices.h"
#include "workspace/account/UserAccount.h"
#include "workspace/Workspace.h"

#include <QTest>

class AllowanceTest : public QObject
{
    Q_OBJECT

    TestServices m_services;
    Workspace m_workspace{m_services.forWorkspace()};
    const Allowance &m_allowance = *m_workspace.account()->allowance();

    void store(const Usage &usage)
    {
        m_workspace.library()->change().account = Account{.token = "t", .plan = "free", .usage = usage};
    }
    /// The windows are parted by " | ".
    QString metrics() const
    {
        QStringList windows;
        for (const QVariant &window : m_allowance.windows()) {
            QStringList rows;
            for (const QVariant &row : window.toList())
                rows.append(row.toMap()["label"].toString() + ": " + row.toMap()["value"].toString());
            windows.append(rows.join("; "));
        }
        return windows.join(" | ").simplified();
    }

private slots:
    void initTestCase()
    {
        qputenv("TZ", "UTC");
        QCOMPARE(m_allowance.summary(), "Sign in with Apple or Google");
    }

    void tellsTheBalance_data()
    {
        QTest::addColumn<QByteArray>("usage");
        QTest::addColumn<QString>("summary");
        QTest::addColumn<QString>("caption");
        QTest::addColumn<QString>("windows");
        const Usage week{.metered = true, .window_hours = 168, .used = 30, .limit = 100};
        const Usage hours{.window_hours = 5, .used = 996, .limit = 1000, .reset_at = 4'102'444'800};
        Usage both = hours;
        both.metered = true;
        both.windows = {week, hours};
        QTest::newRow("weekly") << toJson(week) << "Weekly · 70% left"
                                << ""
                                << "Weekly: 70% left";
        QTest::newRow("two windows") << toJson(both) << "5-hour · <1% left"
                                     << "Resets Jan 1, 2100, 12:00 AM"
                                     << "5-hour: <1% left; Resets: Jan 1, 2100, 12:00 AM | Weekly: 70% left";
        QTest::newRow("unmetered") << toJson(Usage{.used = 40, .limit = 50}) << "High + XHigh · 10 of 50 left"
                                   << "Guest allowance."
                                   << "High + XHigh: 20% left; Requests: 10 of 50 left";
        QTest::newRow("begun anew") << toJson(Usage{.used = 1, .limit = 9, .reset_at = 1})
                                    << "Account usage unavailable"
                                    << ""
                                    << "Balance: Unavailable";
    }
    void tellsTheBalance()
    {
        QFETCH(QByteArray, usage);
        QFETCH(QString, summary);
        store(fromJson<Usage>(usage));
        QTRY_COMPARE(m_allowance.summary(), summary);
        QTEST(m_allowance.caption().simplified(), "caption");
        QTEST(metrics(), "windows");
    }

    void keepsTheBalanceWhileTheNextIsFetched()
    {
        store({.used = 30, .limit = 100});
        QTRY_COMPARE(m_allowance.shareLeft(), 0.7);
        m_workspace.core().account.forgetUsage();
        QTest::qWait(10);
        QCOMPARE(m_allowance.shareLeft(), 0.7);
        m_workspace.library()->change().account->plan = "other";
        QTRY_VERIFY(!m_allowance.hasBalance());
    }

    void forgetsABalanceWhenItsTimeIsOver()
    {
        store({.used = 9, .limit = 9});
        QTRY_VERIFY(m_allowance.hasBalance());
        store({.used = 9, .limit = 9, .reset_at = Date::now().toUnix() + 0.3});
        QTRY_VERIFY(!m_allowance.hasBalance());
    }
};

QTEST_GUILESS_MAIN(AllowanceTest)
#include "AllowanceTest.moc"
