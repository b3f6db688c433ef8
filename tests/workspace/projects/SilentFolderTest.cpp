#include "base/inBackground.h"
#include "engine/site/Site.h"
#include "platform/lookBriefly.h"
#include "platform/Paths.h"
#include "tests/SilentMount.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/attachments/Attachments.h"
#include "workspace/files/Files.h"
#include "workspace/projects/Projects.h"
#include "workspace/schedule/Schedule.h"

#include <QThreadPool>

/// A workspace that shows a local project. Another one, which has a paused task, has stopped answering.
class SilentDesk : public TestWorkspace
{
public:
    TestFolder far;
    const QUrl near = QUrl::fromLocalFile(project.path()), silent = QUrl::fromLocalFile(far.path());
    const ScheduledTask task{.name = "News", .prompt = "Look", .folder = silent, .paused = true};
    CurrentProject &current = *workspace.project();
    WindowState &window = *workspace.window();
    ProjectOpening &opening = *workspace.projects()->opening();
    Automations &automations = *workspace.schedule()->automations();
    std::optional<SilentMount> mount;

    SilentDesk()
    {
        resultOf(library.load());
        resultOf(opening.useProject(silent));
        library.change().projectPermissions[far.path()].automatic = true;
        resultOf(automations.saveAutomation(task));
        resultOf(opening.useProject(near));
        mount.emplace(far.path());
    }
};

// Each case first checks that the call has returned without its result: the main thread has not waited.
class SilentFolderTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { SilentMount::enterOwnNamespace(); }

private slots:
    void initTestCase()
    {
        const TestFolder folder;
        if (!SilentMount(folder.path()).isMounted())
            QSKIP("Needs /dev/fuse and the right to mount.");
    }

    void theMainThreadWaitsOnlyOnce()
    {
        const TestFolder folder;
        const QString page = folder.write("index.html");
        std::optional<SilentMount> mount(std::in_place, folder.path());
        QElapsedTimer clock;
        clock.start();
        for (int look = 0; look < 20; ++look) {
            QVERIFY(!Site::entry(folder.path()));
            QCOMPARE(Paths::canonical(page), page);
        }
        QVERIFY(clock.elapsed() < 4000);
        mount.reset();
        QCOMPARE(Site::entry(folder.path()), page);
    }

    void itIsRefusedAsAProject()
    {
        SilentDesk test;
        test.workspace.projects()->choice()->openFolder();
        test.services.dialogs.answer(test.far.path());
        QTRY_VERIFY(!test.current.picking());
        QCOMPARE(test.window.error(), "");
        QTRY_COMPARE_WITH_TIMEOUT(test.window.error(), "Choose an existing project folder.", 20'000);
        QCOMPARE(test.current.folder(), test.near);
    }

    void aKnownProjectWaitsToBeReconnectedWithoutItsGrants()
    {
        SilentDesk test;
        test.opening.useKnownProject(test.silent);
        QCOMPARE(test.current.folder(), test.near);
        QTRY_VERIFY_WITH_TIMEOUT(test.current.needsReconnect(), 20'000);
        QCOMPARE(test.current.folder(), test.silent);
        QCOMPARE(test.approvals.access(), Access::ask);
    }

    void aLinkInThePlaceOfAProjectIsNotFollowed()
    {
        SilentDesk test;
        const QString work = test.near.toLocalFile() + "/work", shop = work + "/shop";
        QVERIFY(QDir().mkpath(shop));
        test.current.rememberFolder(shop);
        QVERIFY(QDir(work).removeRecursively() && QFile::link(test.far.path(), work));
        test.opening.useKnownProject(QUrl::fromLocalFile(shop));
        QVERIFY(test.current.needsReconnect());
    }

    void whoHasGoneElsewhereStaysThere()
    {
        SilentDesk test;
        QTimer::singleShot(0, test.workspace.chats(), &Chats::startChat);
        QCOMPARE(resultOf(test.opening.useProject(test.silent)), ProjectOpening::Outcome::abandoned);
        QCOMPARE(test.window.error(), "");
    }

    void aMessageWaitsForItInTheComposer()
    {
        SilentDesk test;
        test.mount.reset();
        // As on most FUSE mounts, which tell no birth time.
        test.library.change().projectPermissions.clear();
        test.workspace.chats()->startChatIn(test.silent);
        test.mount.emplace(test.far.path());
        test.send("Hello");
        QVERIFY(!test.current.needsReconnect());
        QTRY_COMPARE_WITH_TIMEOUT(test.services.dialogs.asked.size(), 1, 20'000);
        QVERIFY(test.current.needsReconnect());
        QCOMPARE(test.window.error(), QString(silentProject));
        QCOMPARE(test.composer.draft(), "Hello");

        test.mount.reset();
        test.services.dialogs.answer(test.far.path());
        QTRY_COMPARE(test.library.content().threads.size(), 1);
    }

    void itsTaskIsNeitherSavedNorResumed()
    {
        SilentDesk test;
        const QList<ScheduledTask> before = test.library.content().scheduled;
        ScheduleEditorState &editor = *test.workspace.schedule()->editor();
        editor.edit(test.task.id);
        editor.setPaused(false);
        editor.commit();
        test.automations.toggleAutomation(test.task.id);
        QCOMPARE(test.window.notice(), "");
        QTRY_COMPARE_WITH_TIMEOUT(editor.message(), "Couldn’t save. Check project access and try again.", 20'000);
        QCOMPARE(test.window.notice(), "Open the project folder to reconnect it before scheduling");
        QVERIFY(test.library.content().scheduled == before);
    }

    void onlyItsOwnViewsWait()
    {
        PaneDesk desk;
        const QUrl notes = QUrl::fromLocalFile(desk.project.write("notes.txt"));
        auto restarted = std::make_unique<Restarted>(desk);
        auto view = std::make_unique<QObject>();
        Workspace &workspace = restarted->workspace;
        SourceImports &imports = *workspace.attachments()->imports();
        restarted->pane.openInNewTab(TabPane::files, {}, nullptr);
        WebTab *files = restarted->pane.tab();
        const FolderListing *listing = workspace.files()->listing(files, view.get());
        QTRY_VERIFY(listing->isListed());

        const SilentMount mount(desk.project.path());
        for (int press = 0; press < 2 * QThread::idealThreadCount(); ++press) {
            files->reloadContent();
            imports.addFiles({notes});
            // The list waits a moment for further changes.
            QTest::qWait(160);
            imports.removeAttachment(workspace.composer()->attachments().first().id);
        }
        QVERIFY(workerThreads().activeThreadCount() <= 3);
        QCOMPARE(QThreadPool::globalInstance()->activeThreadCount(), 0);
        QVERIFY(resultOf(inBackground([](QString folder) { return QDir(folder).exists(); }, QDir::homePath())));
        QElapsedTimer clock;
        clock.start();
        view.reset();
        restarted.reset();
        QVERIFY(clock.elapsed() < 1000);
    }

    void itsDueTaskIsPaused()
    {
        SilentDesk test;
        test.library.change().scheduled[0].paused = false;
        test.workspace.schedule()->scheduler()->runDueAutomation(test.task.nextRun);
        QVERIFY(!test.automations.task(test.task.id)->paused);
        QTRY_COMPARE_WITH_TIMEOUT(test.automations.task(test.task.id)->status, "Review account and project", 20'000);
        QVERIFY(test.library.content().threads.isEmpty());
    }
};

QTEST_GUILESS_MAIN(SilentFolderTest)
#include "SilentFolderTest.moc"
