/*
 * Drives the app's update feature from end to end against an update source that the test controls.
 * For each test, init builds a fresh source, a workspace and a window over it. Tests then publish
 * a version or spoil it, start AppUpdates with the source's files, and act through menu items, the
 * update button or performAction. Results are read from the collected notices, the count of
 * restart requests and the source's counts of downloads and password questions. Much of this
 * happens asynchronously, so state is mostly awaited with the QTRY macros before the plain checks
 * run.
 */
#include "tests/engine/updates/UpdateSource.h"
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "workspace/sidechat/SideChats.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/updates/AppUpdates.h"

using namespace std::chrono_literals;

using Switch = std::function<void(Workspace &, bool isOn)>;

class UpdatesTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<UpdateSource> source;
    std::unique_ptr<TestWorkspace> test;
    // Stands over the workspace in test, so it has to go first; cleanup keeps that order, and so
    // does the reverse order of destruction.
    std::unique_ptr<WindowOver> ui;
    QStringList notices;
    int restarts = 0;

    // Dereferences without a check, so it may be called only between init and cleanup.
    AppUpdates &updates() { return *test->workspace.updates(); }

    void choose(const QString &item)
    {
        ui->press("windowMenu");
        ui->press(item);
    }

    // Publishes before the start, so that the first check already finds the new version and
    // downloads it without a request from the user.
    void becomeReady()
    {
        source->publish();
        updates().start(source->files);
        QTRY_VERIFY(updates().ready());
    }

private slots:
    void init()
    {
        notices.clear();
        restarts = 0;
        source = std::make_unique<UpdateSource>();
        test = std::make_unique<TestWorkspace>();
        QVERIFY(resultOf(test->library.load()));
        WindowState *shown = test->workspace.window();
        // The signal also comes when a notice is cleared, hence the test for empty. A notice equal
        // to the last one kept is dropped, even if it was cleared in between: A, empty, A is kept
        // as a single A.
        connect(shown, &WindowState::noticeChanged, this, [this, shown] {
            if (!shown->notice().isEmpty() && !notices.endsWith(shown->notice()))
                notices += shown->notice();
        });
        connect(&updates(), &AppUpdates::restartRequested, this, [this] { ++restarts; });
        ui = std::make_unique<WindowOver>(test->workspace);
        // Without an active window the key presses and clicks of the tests could get lost.
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }

    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    void isOffWithoutUsableSettings()
    {
        // Started without files, updates stay off quietly, and asking for an action says nothing
        // either. A settings file that is there but unusable does earn a notice.
        updates().start();
        updates().performAction();
        QVERIFY(notices.isEmpty());
        source->changeSettings({{"key", ""}});
        updates().start(source->files);
        QCOMPARE(notices, QStringList{"Updates are not set up correctly."});
        ui->press("windowMenu");
        QTRY_VERIFY(ui->find("Quit"));
        QVERIFY(!ui->find("Check for Updates…") && !ui->find("updateButton"));
        QVERIFY(source->server.requests.isEmpty());
    }

    void findsALaterVersionWithoutAWord()
    {
        // The short interval makes the checks repeat within the test; more than one request shows
        // that they do.
        updates().start(source->files, 50ms);
        QTRY_VERIFY(source->server.requests.size() > 1);
        source->server.answersByPath[UpdateSource::feedPath] = UpdateSource::whole("forged");
        const qsizetype count = source->server.requests.size();
        // Two further requests, not one, leave time for a forged answer to be dealt with before
        // the title is read.
        QTRY_VERIFY(source->server.requests.size() > count + 1);
        QCOMPARE(updates().menuTitle(), "Check for Updates…");

        source->publish();
        QTRY_VERIFY(ui->find("updateButton"));
        QVERIFY(notices.isEmpty());
        ui->press("updateButton");
        source->answerPassword(0);
        QTRY_COMPARE(restarts, 1);
        QVERIFY(source->folder.read("calls").startsWith("--disable-internal-agent /"));
        QCOMPARE(source->downloadCount(), 1);
    }

    void tellsWhoHasAsked()
    {
        // Nothing is published yet, so this check is bound to fail. It began silently, but asking
        // while it is out turns it into one that reports. The single request below shows that the
        // question joined the running check and started no second one.
        updates().start(source->files);
        // While the first check is still out.
        updates().performAction();
        QTRY_COMPARE(notices, QStringList{"Couldn’t check for updates."});
        QCOMPARE(source->server.requests.size(), 1);

        source->publish({{"version", "1.9"}});
        choose("Check for Updates…");
        QTRY_COMPARE(notices.last(), "Brindlark is up to date.");

        // A SHA-256 sum has 64 hexadecimal digits, so "00" can match no package.
        source->publish({{"sha256", "00"}});
        choose("Check for Updates…");
        QTRY_COMPARE(notices.last(), "Unable to verify this update");

        source->publish();
        choose("Check for Updates…");
        QTRY_VERIFY(updates().ready());
        QCOMPARE(notices.last(2),
            (QStringList{"Downloading update…", "Update ready. Choose Restart to update in the app menu."}));
        choose("Restart to update");
        QTRY_COMPARE(source->passwordCount(), 1);
    }

    void theItemWaitsForADownload()
    {
        source->publish();
        // One byte short on a connection that stays open, the package keeps the download waiting
        // until the test cuts it off.
        source->server.answersByPath[UpdateSource::packagePath].chop(1);
        source->server.closes = false;
        updates().start(source->files);
        ui->press("windowMenu");
        QTRY_VERIFY(ui->find("Checking for updates…") && source->downloadCount() == 1);
        QVERIFY(!ui->find("Checking for updates…")->isEnabled());
        // Unlike a question during the check itself, this one must change nothing: the broken
        // download ends below without a notice.
        updates().performAction();

        for (QTcpSocket *socket : source->server.findChildren<QTcpSocket *>())
            socket->disconnectFromHost();
        QTRY_VERIFY(ui->find("Check for Updates…"));
        QVERIFY(ui->find("Check for Updates…")->isEnabled());
        QVERIFY(notices.isEmpty());
    }

    // Each row gives a function that both starts and ends one kind of work, since the test needs
    // the button refused first and allowed again afterwards.
    void workInProgressRefusesTheRestart_data()
    {
        QTest::addColumn<Switch>("work");
        QTest::newRow("a turn") << Switch([](Workspace &all, bool isOn) { all.turn()->setStatus(isOn ? "Busy" : ""); });
        QTest::newRow("a sign-in") << Switch(
            [](Workspace &all, bool isOn) { all.core().account.setAuthenticating(isOn); });
        QTest::newRow("the clone panel") << Switch([](Workspace &all, bool isOn) { all.window()->setCloning(isOn); });
        QTest::newRow("the Git panel") << Switch([](Workspace &all, bool isOn) { all.window()->setGitOpen(isOn); });
        QTest::newRow("an attachment") << Switch([](Workspace &all, bool isOn) {
            all.composer()->setPendingImports(isOn ? QSet{QUuid::createUuid()} : QSet<QUuid>());
        });
        QTest::newRow("a side chat") << Switch([](Workspace &all, bool isOn) {
            SideChatSession *session = all.sideChats()->chatSession();
            session->setDraft("Why?");
            isOn ? session->send() : session->stop();
        });
    }
    void workInProgressRefusesTheRestart()
    {
        QFETCH(Switch, work);
        becomeReady();
        // Kept over both states, so the same button has to change in place.
        const QQuickItem *button = ui->find("updateButton");
        work(test->workspace, true);
        QVERIFY(!button->isEnabled());
        QCOMPARE(button->property("tip"), "Finish your current task before restarting");
        updates().performAction();
        QCOMPARE(notices, QStringList{"Finish the current task before restarting"});
        QVERIFY(updates().ready());
        work(test->workspace, false);
        QVERIFY(button->isEnabled());
        QCOMPARE(button->property("tip"), "Restart to update");
    }

    void showsThatItInstalls()
    {
        becomeReady();
        ui->press("updateButton");
        QTRY_COMPARE(source->passwordCount(), 1);
        const QQuickItem *button = ui->find("updateButton");
        QVERIFY(button && !button->isEnabled());
        QCOMPARE(button->property("tip"), "Installing update…");
        ui->press("windowMenu");
        QTRY_VERIFY(ui->find("Installing update…"));
        QVERIFY(!ui->find("Installing update…")->isEnabled());
        source->answerPassword(0);
        QTRY_COMPARE(restarts, 1);
    }

    void onlyTextInATabRefusesTheRestartBeforeAndAfterThePassword()
    {
        becomeReady();
        // Neither this draft nor that of the general chat stands in the way; the notice below is
        // owed to the tab's draft alone.
        test->composer.setDraft("For a new chat");
        test->workspace.sideChats()->chatSession()->setDraft("For the general chat");
        test->workspace.pane()->newTab();
        SideChatSession *tab = test->workspace.pane()->tab()->sideChat();
        tab->setDraft("Why?");
        ui->press("updateButton");
        QCOMPARE(notices, QStringList{"Send or clear new chat drafts before restarting"});
        QVERIFY(updates().ready());

        tab->setDraft({});
        updates().performAction();
        // A second request while the password is asked for must not ask again; the count of one at
        // the end covers this too.
        updates().performAction();
        // Text that appears during the question has to stop the restart after the password was
        // accepted. The update stays ready, and the later attempt restarts without asking for the
        // password again.
        tab->setDraft("Written meanwhile");
        source->answerPassword(0);
        QTRY_VERIFY(updates().ready());
        QCOMPARE(restarts, 0);

        tab->setDraft({});
        updates().performAction();
        QTRY_COMPARE(restarts, 1);
        QCOMPARE(source->passwordCount(), 1);
    }

    void onlyADismissedPasswordQuestionIsNoFailure()
    {
        becomeReady();
        updates().performAction();
        // Exit code 126 is how pkexec tells that the user dismissed the question, while 127 stands
        // for a failure. So the first leaves no notice and the second does.
        source->answerPassword(126);
        QTRY_VERIFY(updates().ready());
        QVERIFY(notices.isEmpty());

        updates().performAction();
        source->answerPassword(127);
        QTRY_COMPARE(notices, QStringList{"Couldn’t install the update."});
        choose("Check for Updates…");
        QTRY_VERIFY(updates().ready());
        // The failure and one more. A new download would have added a notice of its own, so the
        // package already fetched was used again.
        QCOMPARE(notices.size(), 2);
        QCOMPARE(source->downloadCount(), 1);
        QCOMPARE(restarts, 0);
    }
};

QTEST_MAIN(UpdatesTest)
#include "UpdatesTest.moc"
