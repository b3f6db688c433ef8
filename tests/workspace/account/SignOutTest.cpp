#include "tests/TestServices.h"
#include "workspace/account/UserAccount.h"
#include "workspace/Workspace.h"

#include <QTest>

class SignOutTest : public QObject
{
    Q_OBJECT

private slots:
    void bringsTheGuestBack()
    {
        TestServices services;
        Workspace workspace(services.forWorkspace());
        Library &library = workspace.library()->change();
        library.account = Account{.token = "ada", .plan = "plus", .google = true};
        library.previousID = Account{.token = "guest", .plan = "free"};

        workspace.turn()->setStatus("Working");
        workspace.account()->signOut();
        QCOMPARE(library.account->token, "ada");
        workspace.turn()->stop();
        workspace.core().account.setAuthenticating(true);
        workspace.account()->signOut();
        QCOMPARE(library.account->token, "ada");
        workspace.core().account.setAuthenticating(false);
        workspace.account()->signOut();
        QCOMPARE(library.account->token, "guest");
        QVERIFY(!library.previousID);

        // Offline it is the same for the user.
        const auto asked = [&](const QString &path, const QByteArray &token) {
            const std::pair<QByteArray, QByteArray> header("Authorization", "Bearer " + token);
            return std::ranges::any_of(services.http.requests, [&](const HttpRequest &request) {
                return request.url.path() == path && request.headers.contains(header);
            });
        };
        QTRY_VERIFY(asked("/logout", "ada"));
        QVERIFY(asked("/account", "guest"));
        QCOMPARE(workspace.window()->error(), "");
    }
};

QTEST_GUILESS_MAIN(SignOutTest)
#include "SignOutTest.moc"
