#include "workspace/core/AccountState.h"

#include "tests/resultOf.h"
#include "tests/TestServices.h"
#include "workspace/core/LibraryState.h"
#include "workspace/core/ProviderPause.h"
#include "workspace/core/WindowState.h"

#include <QTimer>

using namespace std::chrono_literals;

class AccountStateTest : public QObject
{
    Q_OBJECT

private:
    static HttpReply account(const QByteArray &token, const QByteArray &more = {})
    {
        return {.status = 200, .headers = {}, .body = "{\"token\": \"" + token + "\", \"plan\": \"free\"" + more + '}'};
    }

private slots:
    void signsAGuestUpOnce()
    {
        TestServices services;
        services.http.answers["/signup"] = account("guest");
        LibraryState library(services.keys);
        library.change().scheduled = {{.name = "ours"}, {.name = "theirs", .owner = "x"}};
        AccountState state(library, services.backend);
        QCOMPARE(resultOf(state.signedUp()).token, "guest");
        QCOMPARE(resultOf(state.signedUp()).token, "guest");
        QCOMPARE(services.http.requests.size(), 1);
        QCOMPARE(library.content().scheduled[0].owner, state.automationOwner());
        QCOMPARE(library.content().scheduled[1].owner, "x");
    }

    void keepsTheAccountThatCameMeanwhile()
    {
        TestServices services;
        services.http.answers["/signup"] = account("guest");
        LibraryState library(services.keys);
        AccountState state(library, services.backend);
        QTimer::singleShot(
            0, &state, [&] { library.change().account = Account{.token = "signed in", .plan = "free"}; });
        QCOMPARE(resultOf(state.signedUp()).token, "signed in");
        QCOMPARE(library.content().account->token, "signed in");
    }

    void dropsCountersThatAreOutOfDate()
    {
        TestServices services;
        services.http.answers["/account"] = account("a", ", \"usage\": {\"used\": 3, \"limit\": 10}");
        LibraryState library(services.keys);
        WindowState window(library);
        AccountState state(library, services.backend);
        ProviderPause pause(window, state);
        library.change().account = Account{.token = "a", .plan = "free"};

        state.refreshUsage();
        QTRY_VERIFY(library.content().account->usage);
        QCOMPARE(library.content().account->usage->used, 3);
        state.refreshUsage();
        pause.recordResponse(200, {});
        QTest::qWait(20);
        QVERIFY(!library.content().account->usage);
        QVERIFY(!pause.isActive());
    }

    void pausesUntilTheNewestTimeIsOver()
    {
        TestServices services;
        LibraryState library(services.keys);
        WindowState window(library);
        AccountState state(library, services.backend);
        ProviderPause pause(window, state);
        pause.recordResponse(503, "60");
        QVERIFY(pause.isActive());
        pause.recordResponse(503, "1");
        pause.recordResponse(200, {});
        QVERIFY(pause.isActive());
        QTRY_VERIFY(!pause.isActive());
    }
};

QTEST_GUILESS_MAIN(AccountStateTest)
#include "AccountStateTest.moc"
