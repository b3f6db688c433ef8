#include "workspace/schedule/Schedule.h"
#include "engine/library/Vault.h"
#include "platform/Sandbox.h"
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/git/Git.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QProcess>

static constexpr double day = 86'400;
static const QString reconnectFirst = "Open the project folder to reconnect it before scheduling";

/// A workspace with an open library, whose project the user has opened.
class ScheduleDesk : public TestWorkspace
{
public:
    WindowState &window = *workspace.window();
    Automations &automations = *workspace.schedule()->automations();
    Scheduler &scheduler = *workspace.schedule()->scheduler();

    explicit ScheduleDesk(bool hasSandbox = true)
    {
        resultOf(library.load());
        workspace.project()->rememberFolder(project.path());
        // Asked only until it has worked once. After that a due task runs without a wait.
        if (hasSandbox)
            resultOf(Sandbox::check());
    }

    ScheduledTask task(const QString &name, double fromNow, ScheduleFrequency frequency = ScheduleFrequency::daily)
    {
        return {.name = name,
            .prompt = name + '?',
            .folder = QUrl::fromLocalFile(project.path()),
            .nextRun = Date::now() + fromNow,
            .frequency = frequency};
    }
    ScheduledTask saved(const ScheduledTask &task)
    {
        if (!resultOf(automations.saveAutomation(task)))
            qFatal("The task was not saved.");
        return stored(task);
    }
    ScheduledTask stored(const ScheduledTask &task) { return *automations.task(task.id); }
    const QList<ThreadInfo> &chats() { return library.content().threads; }

    void tick() { scheduler.runDueAutomation(Date::now()); }
    void replaceFolder()
    {
        const QString path = project.path();
        QDir().rmdir(path);
        // Birth times have the grain of the kernel's tick.
        QTest::qWait(20);
        QDir().mkdir(path);
    }
};

class ScheduleTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
        qputenv("TZ", "Europe/Berlin");
        m_bus.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        QVERIFY(m_bus.waitForReadyRead());
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", m_bus.readLine().trimmed());
    }
    void cleanupTestCase()
    {
        m_bus.terminate();
        m_bus.waitForFinished();
    }

    // The first test, see above.
    void aDueTaskWaitsForTheSandbox()
    {
        ScheduleDesk test(false);
        const ScheduledTask task = test.saved(test.task("Once", -60, ScheduleFrequency::once));
        const QByteArray sandbox = "sandbox/brindlark-sandbox";
        test.install(sandbox, "#!/bin/sh\nexit 1\n");
        test.tick();
        QVERIFY_EXCEPTION_THROWN(resultOf(Sandbox::check()), Problem);
        QTRY_COMPARE(test.stored(task).status, "Waiting for the agent’s sandbox");
        QVERIFY(test.chats().isEmpty() && !test.stored(task).paused);

        // An agent that says nothing until it shall end.
        test.install(sandbox, "#!/bin/sh\n[ $1 = check ] || cat <&3\n");
        test.tick();
        QTRY_COMPARE(test.chats().size(), 1);
        QCOMPARE(test.stored(task).status, "Last run");
    }

    void aTaskThatRunsOnceLeavesItsRequestWhenItGotNoAnswer()
    {
        ScheduleDesk test;
        const ScheduledTask task = test.saved(test.task("Once", -60, ScheduleFrequency::once));
        test.services.http.answers.clear();
        test.tick();
        QTRY_VERIFY(!test.chats().isEmpty() && !test.turn.isRunning());
        QVERIFY(!test.chats().first().lines.first().failure.isEmpty());
        QVERIFY(test.stored(task).paused);
        QCOMPARE(test.stored(task).status, "Last run");
        test.workspace.chats()->select(test.chats().first().id);
        QCOMPARE(test.composer.draft(), "Once?");
    }

    void savingBindsATaskToItsFolderAndAccount()
    {
        ScheduleDesk test;
        test.library.change().account = Account{.token = "secret", .plan = "free"};
        ScheduledTask task = test.task(" Daily\n news\n", 60);
        task.status = "Last run";
        const ScheduledTask first = test.saved(task), second = test.saved(test.task("Other", 60));
        const ProjectPermission folder = *test.workspace.project()->permission();
        QCOMPARE(first.name, "Daily news");
        QCOMPARE(first.status, "");
        QVERIFY(first.projectCreated == folder.created && first.projectNumber == folder.fileNumber);
        QCOMPARE(first.owner, "K7gNU3sdo+OL0wNhqoVWhr3g6s1xYv72ol/pe/Unols=");

        // It runs while the editor holds a copy.
        const QUuid result = test.library.change().scheduled[0].resultID = QUuid::createUuid();
        task.name = "Weather";
        const ScheduledTask edited = test.saved(task);
        QCOMPARE(edited.resultID, result);
        QVERIFY(Vault::open(test.services.keys).load().scheduled == (QList{edited, second}));
        test.automations.deleteAutomation(edited.id);
        QVERIFY(test.library.content().scheduled == QList{second});
    }

    void aWeekdayTaskIsMovedOffTheWeekend()
    {
        ScheduleDesk test;
        const auto at = [](const char *time) { return Date::from(QDateTime::fromString(time, Qt::ISODate)); };
        ScheduledTask task = test.task("News", 0);
        task.nextRun = at("2027-01-10T00:30:00+01:00");
        QVERIFY(test.saved(task).nextRun == task.nextRun);
        task.frequency = ScheduleFrequency::weekdays;
        QVERIFY(test.saved(task).nextRun == at("2027-01-11T00:30:00+01:00"));
    }

    void aRefusedSaveChangesNothing()
    {
        ScheduleDesk test;
        const ScheduledTask kept = test.saved(test.task("News", 60));
        ScheduledTask nameless = kept, homeless = kept, unknown = kept, renamed = kept;
        nameless.name = "  ";
        homeless.folder.clear();
        unknown.folder = QUrl::fromLocalFile("/usr/share");
        for (const ScheduledTask &task : {nameless, homeless, unknown}) {
            test.window.notify({});
            QVERIFY(!resultOf(test.automations.saveAutomation(task)));
            QCOMPARE(test.window.notice(), reconnectFirst);
        }
        // Like many FUSE and network mounts, it keeps no birth times. Reconnecting would not help.
        unknown.folder = QUrl::fromLocalFile("/proc/sys");
        QVERIFY(!resultOf(test.automations.saveAutomation(unknown)));
        QCOMPARE(test.window.notice(), "Tasks can’t be scheduled on this project’s file system");
        test.spoilLibrary();
        renamed.name = "Weather";
        QVERIFY(!resultOf(test.automations.saveAutomation(renamed)));
        QVERIFY(!resultOf(test.automations.saveAutomation(test.task("Other", 60))));
        QVERIFY(test.library.content().scheduled == QList{kept});
    }

    void resumingNeedsATimeAndTheFolder()
    {
        ScheduleDesk test;
        const ScheduledTask daily = test.saved(test.task("Daily", -3.5 * day));
        const ScheduledTask once = test.saved(test.task("Once", -60, ScheduleFrequency::once));
        for (const QUuid &id : {daily.id, once.id, daily.id, once.id})
            test.automations.toggleAutomation(id);
        QVERIFY(!test.stored(daily).paused && test.stored(daily).nextRun > Date::now());
        QVERIFY(test.stored(daily).nextRun < Date::now() + day);
        QVERIFY(test.stored(once).paused);
        QCOMPARE(test.window.notice(), "Edit this task to choose a new time");

        // It has run, and the user has chosen a later day since.
        test.library.change().scheduled[0].resultID = QUuid::createUuid();
        const Date later = test.library.change().scheduled[0].nextRun = test.stored(daily).nextRun + 7 * day;
        for (int press = 0; press < 2; ++press)
            test.automations.toggleAutomation(daily.id);
        QVERIFY(!test.stored(daily).paused && test.stored(daily).nextRun == later);

        test.automations.toggleAutomation(daily.id);
        test.replaceFolder();
        test.automations.toggleAutomation(daily.id);
        QVERIFY(test.stored(daily).paused);
        QCOMPARE(test.window.notice(), reconnectFirst);
        test.workspace.project()->rememberFolder(test.project.path());
        test.automations.toggleAutomation(daily.id);
        test.scheduler.runDueAutomation(test.stored(daily).nextRun);
        QCOMPARE(test.chats().size(), 1);
    }

    void dueTasksRunOnceEachAndOneAfterTheOther()
    {
        ScheduleDesk test;
        const ScheduledTask once = test.saved(test.task("Once", -60, ScheduleFrequency::once));
        const ScheduledTask missed = test.saved(test.task("Missed", -3.5 * day));
        const ScheduledTask later = test.saved(test.task("Later", 60));
        test.automations.openAutomationResult(missed.id);
        QCOMPARE(test.window.notice(), "The task chat is no longer available");
        test.composer.setDraft("Mine");
        for (const QString name : {"Missed", "Once"}) {
            test.tick();
            test.tick();
            QVERIFY(test.turn.scheduledRun() && test.turn.inBackground());
            QTRY_VERIFY_WITH_TIMEOUT(!test.turn.isRunning(), 20'000);
            QCOMPARE(test.chats().first().title(), name);
            QCOMPARE(test.chats().first().lines.last().text, name + "?\n");
        }
        test.tick();
        QCOMPARE(test.chats().size(), 2);
        QVERIFY(!test.library.currentChat());
        QCOMPARE(test.composer.draft(), "Mine");
        QVERIFY(!test.stored(missed).paused && test.stored(missed).nextRun > Date::now());
        QVERIFY(test.stored(once).paused && test.stored(once).nextRun == once.nextRun);
        QCOMPARE(test.stored(once).status, "Last run");
        QVERIFY(test.stored(later).resultID.isNull());

        test.automations.showAutomations();
        test.automations.openAutomationResult(missed.id);
        QCOMPARE(test.library.currentChat()->title(), "Missed");
        QVERIFY(!test.window.showingAutomations());
    }

    void aRunAsksEvenWhereTheProjectApprovesByItself()
    {
        ScheduleDesk test;
        ProjectPermission &folder = test.library.change().projectPermissions[test.project.path()];
        folder.automatic = true;
        folder.shellAllowed = true;
        ScheduledTask task = test.task("Command", -1);
        task.prompt =
            QString("[{'ask': {'toolCallId': 'a', 'title': 'bash', 'kind': 'execute', 'rawInput': {'command': "
                    "'ls', 'workdir': '%1'}, 'locations': [{'path': '%1'}]}}, {'answers': 1}]")
                .replace('\'', '"')
                .arg(test.project.path());
        test.saved(task);
        test.tick();
        QVERIFY(!test.request().isNull());
        QCOMPARE(test.turn.agent()->access(), Access::ask);
        test.automations.openAutomationResult(task.id);
        QCOMPARE(test.approvals.access(), Access::ask);
        QCOMPARE(test.approvals.pending().size(), 1);
        QVERIFY(test.workspace.project()->permission()->automatic);
    }

    void nothingRunsWhileTheUserIsOccupied()
    {
        ScheduleDesk test;
        const ScheduledTask task = test.saved(test.task("News", -1));
        Core &core = test.workspace.core();
        const QList<std::function<void(bool)>> occupations{
            [&](bool isOn) { core.window.setGitOpen(isOn); },
            [&](bool isOn) { core.window.setCloning(isOn); },
            [&](bool isOn) { core.account.setAuthenticating(isOn); },
            [&](bool isOn) { core.project.setPicking(isOn); },
            [&](bool isOn) { core.approvals.setAccess(isOn ? Access::full : Access::ask); },
            [&](bool isOn) { core.turn.setStatus(isOn ? "Working" : ""); },
            [&](bool) { core.pause.recordResponse(503, "60"); },
        };
        for (const auto &occupy : occupations) {
            occupy(true);
            test.tick();
            QVERIFY(test.chats().isEmpty() && test.stored(task) == task);
            occupy(false);
        }
    }

    void aSheetBehindAClosedWindowHoldsUpNoTask()
    {
        ScheduleDesk test;
        test.saved(test.task("News", -1));
        test.window.setGitOpen(true);
        test.window.setClosed(true);
        // It is still reading the repository.
        test.tick();
        QVERIFY(test.chats().isEmpty());
        GitPanelState &panel = *test.workspace.git()->panel();
        panel.forms()->setProperty("message", "Half a");
        QTRY_VERIFY(!panel.isBusy());
        test.tick();
        QCOMPARE(test.chats().size(), 1);
        QVERIFY(test.turn.isRunning() && !test.window.gitOpen());

        QTRY_VERIFY_WITH_TIMEOUT(!test.turn.isRunning(), 20'000);
        test.window.setGitOpen(true);
        QCOMPARE(panel.forms()->message(), "Half a");
        QTRY_VERIFY(!panel.isBusy());
        test.window.setGitOpen(false);
        QCOMPARE(panel.forms()->message(), "");

        // Or the user would take it for done.
        test.window.setGitOpen(true);
        QTRY_VERIFY(!panel.isBusy());
        panel.fetch();
        QTRY_VERIFY(!panel.isBusy());
        test.saved(test.task("More news", -1));
        test.tick();
        QVERIFY(test.turn.isRunning() && test.window.gitOpen());
        QVERIFY(!panel.failure().isEmpty());
    }

    void aTaskOfAnotherFolderOrAccountIsPaused_data()
    {
        QTest::addColumn<QString>("change");
        for (const char *change : {"folder replaced", "folder replaced and opened", "other account"})
            QTest::newRow(change) << change;
    }
    void aTaskOfAnotherFolderOrAccountIsPaused()
    {
        QFETCH(QString, change);
        ScheduleDesk test;
        ScheduledTask task = test.saved(test.task("News", -1));
        if (change.startsWith("folder"))
            test.replaceFolder();
        else
            test.library.change().account = Account{.token = "other", .plan = "free"};
        if (change.endsWith("opened"))
            test.workspace.project()->rememberFolder(test.project.path());
        test.tick();
        task.paused = true;
        task.status = "Review account and project";
        QVERIFY(test.stored(task) == task);
        QVERIFY(test.chats().isEmpty() && !test.turn.isRunning());
    }

    void aTaskIsPausedOnceItsProjectIsBehindALink()
    {
        ScheduleDesk test;
        const QString work = test.project.path("work"), away = test.project.path("away"), shop = work + "/shop";
        QVERIFY(QDir().mkpath(shop));
        test.workspace.project()->rememberFolder(shop);
        ScheduledTask task = test.task("News", -1);
        task.folder = QUrl::fromLocalFile(shop);
        task = test.saved(task);
        QVERIFY(QDir().rename(work, away) && QFile::link(away, work));
        test.tick();
        QCOMPARE(test.stored(task).status, "Review account and project");
        QVERIFY(test.chats().isEmpty());
        test.automations.toggleAutomation(task.id);
        QCOMPARE(test.window.notice(), reconnectFirst);
        QVERIFY(test.stored(task).paused);
    }

    void aRunThatCannotBeSavedNeverBegins()
    {
        ScheduleDesk test;
        ScheduledTask task = test.saved(test.task("Once", -1, ScheduleFrequency::once));
        test.spoilLibrary();
        test.tick();
        task.paused = true;
        task.status = "Couldn’t save its chat";
        QVERIFY(test.stored(task) == task);
        QVERIFY(test.chats().isEmpty() && !test.turn.isRunning());
        QTRY_VERIFY(!test.window.error().isEmpty());
    }

    void looksWhenTheLibraryOpens()
    {
        ScheduleDesk test;
        test.saved(test.task("News", -1));
        Workspace restarted(test.services.forWorkspace());
        restarted.schedule()->scheduler()->startScheduler();
        restarted.library()->loadSoon();
        QTRY_COMPARE(restarted.library()->content().threads.size(), 1);
    }

    void looksWhenTheComputerWakes()
    {
        QDBusConnection logind = QDBusConnection::connectToBus(qgetenv("DBUS_SYSTEM_BUS_ADDRESS"), "logind");
        QVERIFY(logind.registerService("org.freedesktop.login1"));
        const auto announce = [&](bool isFallingAsleep) {
            logind.send(QDBusMessage::createSignal(
                            "/org/freedesktop/login1", "org.freedesktop.login1.Manager", "PrepareForSleep")
                        << isFallingAsleep);
        };
        ScheduleDesk test;
        test.scheduler.startScheduler();
        test.saved(test.task("News", -1));
        announce(true);
        QTest::qWait(200);
        QVERIFY(test.chats().isEmpty());
        announce(false);
        QTRY_COMPARE(test.chats().size(), 1);
    }

private:
    QProcess m_bus;
};

QTEST_GUILESS_MAIN(ScheduleTest)
#include "ScheduleTest.moc"
