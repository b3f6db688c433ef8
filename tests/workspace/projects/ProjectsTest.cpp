#include "workspace/projects/Projects.h"
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"

#include <QSignalSpy>

/// A workspace with an open library, and a place for folders.
class ProjectDesk : public TestWorkspace
{
public:
    TestFolder place;
    FakeFileDialogs &dialogs = services.dialogs;
    CurrentProject &current = *workspace.project();
    WindowState &window = *workspace.window();
    Chats &chats = *workspace.chats();
    ProjectList &list = *workspace.projects()->list();
    ProjectOpening &opening = *workspace.projects()->opening();
    FolderChoice &choice = *workspace.projects()->choice();

    ProjectDesk()
    {
        resultOf(library.load());
        chats.open({}, false);
    }

    QUrl folder(const QString &name)
    {
        QDir().mkpath(place.path(name));
        return QUrl::fromLocalFile(place.path(name));
    }
    void open(const QString &path)
    {
        choice.openFolder();
        dialogs.answer(path);
        QCoreApplication::processEvents();
    }
    QUrl openNew(const QString &name)
    {
        const QUrl made = folder(name);
        open(made.toLocalFile());
        return made;
    }
    ProjectPermission &permission(const QUrl &folder)
    {
        return library.change().projectPermissions[folder.toLocalFile()];
    }
};

class ProjectsTest : public QObject
{
    Q_OBJECT

private slots:
    void listsEachProjectOnceByItsNewestChat()
    {
        ProjectDesk test;
        const QUrl shop = test.folder("shop"), blog = test.folder("blog"), old = test.folder("old");
        const QUrl opened = test.folder("opened"), shown = test.folder("shown");
        Library &library = test.library.change();
        library.threads = {{.folder = blog}, {.folder = old}, {.folder = shop}, {.folder = blog}};
        library.projectFolders = {opened, shop};
        library.removedProjects = {old};
        test.chats.open({{}, shown}, true);
        QTRY_COMPARE(test.list.projects(), (QList{blog, shop, opened, shown}));

        QSignalSpy changes(&test.list, &ProjectList::projectsChanged);
        test.library.changeChat(library.threads[0].id)->lines.append({.text = "A piece of a reply"});
        test.library.change().sidebarVisible = false;
        QCoreApplication::processEvents();
        QCOMPARE(changes.count(), 0);
        test.chats.open({{}, old}, true);
        QCOMPARE(test.list.projects(), (QList{blog, shop, opened}));
    }

    void aNameIsStoredUnlessItIsTheFoldersOwn()
    {
        ProjectDesk test;
        const QUrl shop = test.folder("shop");
        QCOMPARE(resultOf(test.opening.useProject(shop, "Hats")), ProjectOpening::Outcome::opened);
        QCOMPARE(test.list.currentName(), "Hats");
        test.list.renameProject(shop, " \n");
        QCOMPARE(test.list.projectName(shop), "Hats");
        test.list.renameProject(shop, "Hats\n\tand caps");
        QCOMPARE(test.list.projectName(shop), "Hats and caps");
        QCoreApplication::processEvents();
        QSignalSpy changes(&test.list, &ProjectList::currentNameChanged);
        test.list.renameProject(shop, " shop ");
        QCOMPARE(test.list.projectName(shop), "shop");
        QVERIFY(test.library.content().projectNames.isEmpty());
        QTRY_COMPARE(changes.count(), 1);
    }

    void aFolderIsOneProjectHoweverItIsReached()
    {
        ProjectDesk test;
        test.composer.setDraft("Make a page");
        const QUrl odd = test.openNew("a #1 %20");
        QCOMPARE(test.current.folder(), odd);
        QCOMPARE(test.composer.draft(), "Make a page");
        const QUrl blog = test.openNew("blog");
        QVERIFY(QFile::link(odd.toLocalFile(), test.place.path("link")));
        test.open(test.place.path("link/"));
        QCOMPARE(test.current.folder(), odd);
        QCOMPARE(test.list.projects(), (QList{odd, blog}));
        QCOMPARE(test.library.content().projectPermissions.keys(), (QList{odd.toLocalFile(), blog.toLocalFile()}));
    }

    void refusesWhatIsNoProjectFolder()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        const Library before = test.library.content();
        QVERIFY(QFile::link(QDir::homePath(), test.place.path("home")));
        for (const QString &path : {QString("/"), QString("/usr"), QDir::homePath(), test.place.path("home"),
                 test.place.path("missing"), test.place.write("file")}) {
            test.window.setError({});
            test.open(path);
            QCOMPARE(test.window.error(), "Choose an existing project folder.");
            QCOMPARE(test.current.folder(), shop);
            QVERIFY(test.library.content() == before);
        }
    }

    void showsOneDialogAtATime()
    {
        ProjectDesk test;
        QSignalSpy focus(&test.composer, &Composer::focusRequested);
        test.choice.openFolder();
        test.choice.moveChat();
        QVERIFY(test.current.picking());
        QCOMPARE(test.dialogs.asked.size(), 1);
        test.dialogs.answer({});
        QTRY_VERIFY(!test.current.picking());
        QCOMPARE(focus.count(), 1);
        QCOMPARE(test.window.error(), "");
        test.choice.reconnect();
        QCOMPARE(test.dialogs.asked.last().message, "Allow Brindlark to access “project”.");
    }

    void aFolderThatWasMadeAgainInheritsNothing()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        test.permission(shop).automatic = true;
        test.permission(shop).commandsByChat = {{QUuid::createUuid(), {"ls"}}};
        const QUrl blog = test.openNew("blog");
        QVERIFY(QDir().rmdir(shop.toLocalFile()));
        // Birth times have the grain of the kernel's tick.
        QTest::qWait(20);
        test.folder("shop");

        test.opening.useKnownProject(shop);
        QCOMPARE(test.current.folder(), shop);
        QVERIFY(test.current.needsReconnect());
        QCOMPARE(test.library.content().projectFolders, (QList{blog, shop}));
        test.choice.reconnect();
        QCOMPARE(test.dialogs.asked.last().button, "Reconnect");
        test.dialogs.answer(shop.toLocalFile());
        QTRY_VERIFY(!test.current.needsReconnect());
        QCOMPARE(test.approvals.access(), Access::ask);
        QVERIFY(test.permission(shop) == ProjectPermission::of(shop.toLocalFile()));
    }

    void openingTheFolderThatIsWaitedForReconnectsIt()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        test.chats.beginChat();
        const DraftID context = test.current.context();
        test.workspace.core().guard.disconnectProject();
        test.open(shop.toLocalFile());
        QCOMPARE(test.window.notice(), "Connected to shop");
        QCOMPARE(test.current.context(), context);
    }

    void aMessageGoesOutOnceItsFolderIsBack_data()
    {
        QTest::addColumn<bool>("isOpenedAgain");
        QTest::newRow("gone when the project was opened") << true;
        QTest::newRow("gone since") << false;
    }
    void aMessageGoesOutOnceItsFolderIsBack()
    {
        QFETCH(bool, isOpenedAgain);
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        QVERIFY(QDir().rename(shop.toLocalFile(), test.place.path("away")));
        if (isOpenedAgain)
            test.opening.useKnownProject(shop);
        test.dialogs.asked.clear();
        test.send("Hello");
        QCOMPARE(test.dialogs.asked.size(), 1);
        test.send("Hello");
        QCOMPARE(test.dialogs.asked.size(), 1);
        QCOMPARE(test.dialogs.asked.last().button, "Open and continue");
        QVERIFY(QDir().rename(test.place.path("away"), shop.toLocalFile()));
        test.dialogs.answer(shop.toLocalFile());
        QCOMPARE(test.answer()->text, "Hello\n");
        QCOMPARE(test.library.currentChat()->lines.size(), 2);
    }

    void aMessageThatInterruptsWaitsForItsFolderToo()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        test.send("[{'wait': 60000}]");
        QTRY_VERIFY(test.workspace.sending()->canSteer());
        QVERIFY(QDir().rename(shop.toLocalFile(), test.place.path("away")));
        test.dialogs.asked.clear();
        test.send("Stop that");
        QCOMPARE(test.dialogs.asked.size(), 1);
        QVERIFY(QDir().rename(test.place.path("away"), shop.toLocalFile()));
        test.dialogs.answer(shop.toLocalFile());
        QVERIFY(QString(test.answer()->text).contains("Stop that"));
    }

    void aMovedChatLeavesBehindWhatBelongsToItsFolder()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("shop"), blog = test.folder("blog");
        const ThreadInfo chat{.folder = shop,
            .lines = {{.user = true, .text = "Hats"}, {.text = "Done"}},
            .pinned = true,
            .name = "My hats",
            .sitePath = "index.html",
            .previewPage = "hats.html",
            .savedEdits = {SavedEdit()}};
        const ThreadInfo other{.folder = shop};
        test.library.change().threads = {chat, other};
        test.permission(shop).commandsByChat = {{chat.id, {"ls"}}, {other.id, {"ls"}}};
        for (const QUuid &id : {chat.id, other.id, chat.id})
            test.chats.select(id);
        RightPane &pane = *test.workspace.pane();
        pane.openInNewTab(TabPane::files, {}, nullptr);
        pane.toggleRightPane();
        test.approvals.setAccess(Access::full);
        const Source pasted{.name = "notes"};
        test.composer.setDraft("More hats");
        test.composer.setAttachments({{.projectPath = "a.css"}, pasted, {.element = Source::Element{"/", "h1"}}});

        test.choice.moveChat();
        QCOMPARE(test.dialogs.asked.last().start, test.place.path());
        test.dialogs.answer(blog.toLocalFile());
        QTRY_COMPARE(test.current.context(), (DraftID{chat.id, blog}));
        ThreadInfo moved{.id = chat.id,
            .folder = blog,
            .lines = chat.lines,
            .pinned = true,
            .name = "My hats",
            .pendingDraft = "More hats",
            .pendingSources = {pasted}};
        for (Line &line : moved.lines)
            line.previousProject = true;
        QVERIFY(*test.library.currentChat() == moved);
        QCOMPARE(test.composer.draft(), "More hats");
        QVERIFY(test.composer.attachments() == QList{pasted});
        QCOMPARE(test.approvals.access(), Access::ask);
        QCOMPARE(test.permission(shop).commandsByChat.keys(), QList{other.id});
        QVERIFY(pane.tabs().all().isEmpty());
        while (test.chats.canGoBack()) {
            test.chats.goBack();
            QVERIFY(test.current.context().thread != chat.id);
        }
    }

    void aChatFollowsAProjectThatIsNowBehindALink()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("work/shop");
        ThreadInfo chat{.folder = shop, .lines = {{.user = true, .text = "Hats"}}, .sitePath = "index.html"};
        test.library.change().threads = {chat};
        QVERIFY(QDir().rename(test.place.path("work"), test.place.path("away")));
        QVERIFY(QFile::link(test.place.path("away"), test.place.path("work")));
        const QUrl moved = QUrl::fromLocalFile(test.place.path("away/shop"));
        test.chats.open({{}, shop}, true);
        test.choice.reconnect([] { QFAIL("Nobody has seen yet where the project is now."); });
        test.dialogs.answer(shop.toLocalFile());
        QTRY_COMPARE(test.window.notice(), "Connected to " + moved.toLocalFile());
        QCOMPARE(test.current.folder(), moved);
        test.chats.select(chat.id);
        QVERIFY(test.current.needsReconnect());
        test.choice.moveChat();
        test.dialogs.answer(moved.toLocalFile());
        QTRY_COMPARE(test.current.folder(), moved);
        chat.folder = moved;
        QVERIFY(*test.library.currentChat() == chat);
    }

    void aChatStaysWhereItIs_data()
    {
        QTest::addColumn<QString>("reason");
        for (const char *reason : {"same folder", "refused folder", "turn", "import", "user has left"})
            QTest::newRow(reason) << reason;
    }
    void aChatStaysWhereItIs()
    {
        QFETCH(QString, reason);
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        const ThreadInfo chat{.folder = shop, .lines = {{.user = true, .text = "Hats"}}}, other{.folder = shop};
        test.library.change().threads = {chat, other};
        test.chats.select(chat.id);
        QVERIFY(QFile::link(reason == "same folder"      ? shop.toLocalFile()
                            : reason == "refused folder" ? "/usr"
                                                         : test.folder("blog").toLocalFile(),
            test.place.path("link")));
        test.choice.moveChat();
        if (reason == "turn")
            test.turn.begin(chat.id, "Working");
        if (reason == "import")
            test.composer.setPendingImports({QUuid::createUuid()});
        if (reason == "user has left")
            test.chats.select(other.id);
        test.dialogs.answer(test.place.path("link"));
        QTRY_VERIFY(!test.current.picking());
        QVERIFY(test.library.content().threads == (QList{chat, other}));
        QCOMPARE(test.library.content().projectFolders, QList{shop});
    }

    void aRemovedProjectKeepsItsChatsAndComesBackUnfolded()
    {
        ProjectDesk test;
        const QUrl shop = test.openNew("shop");
        test.chats.beginChat();
        const QUuid chat = test.current.context().thread;
        test.chats.setCollapsedProjects({shop});
        test.list.removeSidebarProject(shop);
        QCOMPARE(test.window.notice(), "Removed from sidebar. Files and chats kept.");
        QCOMPARE(test.current.context().thread, chat);
        QTRY_VERIFY(test.list.projects().isEmpty());
        test.list.restoreSidebarProject(shop);
        QTRY_COMPARE(test.list.projects(), QList{shop});
        QVERIFY(test.chats.collapsedProjects().isEmpty());

        test.chats.select();
        test.list.removeSidebarProject(shop);
        QCOMPARE(test.current.context(), DraftID());
        QVERIFY(test.library.save());
        Workspace restarted(test.services.forWorkspace());
        QVERIFY(resultOf(restarted.library()->load()));
        QCOMPARE(restarted.library()->content().removedProjects, QSet{shop});
        restarted.projects()->list()->restoreSidebarProject(shop);
        QTRY_COMPARE(restarted.projects()->list()->projects(), QList{shop});
        QVERIFY(restarted.library()->chat(chat));
    }
};

QTEST_GUILESS_MAIN(ProjectsTest)
#include "ProjectsTest.moc"
