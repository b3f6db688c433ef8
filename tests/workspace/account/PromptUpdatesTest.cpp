#include "workspace/account/PromptUpdates.h"

#include "tests/TestServices.h"
#include "workspace/core/LibraryState.h"

#include <QTest>

class PromptUpdatesTest : public QObject
{
    Q_OBJECT

private slots:
    void asksAtOnceForEachAccount()
    {
        TestServices services;
        LibraryState library(services.keys);
        const PromptUpdates updates(library, services.prompts);
        for (const char *token : {"guest", "guest", "signed in"}) {
            library.change().account = Account{.token = token, .plan = "free"};
            QTest::qWait(20);
        }
        library.change().account.reset();
        QTest::qWait(20);
        QCOMPARE(services.http.requests.size(), 2);
        QCOMPARE(services.http.requests[1].headers[0].second, "Bearer signed in");
    }
};

QTEST_GUILESS_MAIN(PromptUpdatesTest)
#include "PromptUpdatesTest.moc"
