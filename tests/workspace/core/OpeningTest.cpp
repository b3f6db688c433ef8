#include "engine/library/LibraryWriter.h"
#include "tests/resultOf.h"
#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/sidechat/SideChats.h"
#include "workspace/Workspace.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QTest>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace std::chrono_literals;

/// What the window shows after the library was read, and what reaches the file again.
class OpeningTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_data = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", m_data->path().toUtf8());
        m_services = std::make_unique<TestServices>();
        m_services->keys.stored = QByteArray(32, 'k');
        m_shop = QUrl::fromLocalFile(m_data->filePath("shop"));
        m_blog = QUrl::fromLocalFile(m_data->filePath("blog"));
        QVERIFY(QDir(m_data->path()).mkdir("shop") && QDir(m_data->path()).mkdir("blog"));
    }

    void showsTheContextThatWasLeft()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(!workspace.library()->isOpen());
        QVERIFY(!workspace.library()->save());
        QVERIFY(resultOf(workspace.library()->load()));
        QCOMPARE(workspace.project()->folder(), m_shop);
        QCOMPARE(workspace.core().approvals.access(), Access::automatic);
        QCOMPARE(workspace.composer()->draft(), "And shoes?");
        QCOMPARE(workspace.composer()->attachments().size(), 1);
        QCOMPARE(workspace.window()->sidebar(), false);

        workspace.chats()->select();
        workspace.window()->setSidebar(true);
        QVERIFY(workspace.library()->save());
        Workspace next(m_services->forWorkspace());
        QVERIFY(resultOf(next.library()->load()));
        QCOMPARE(next.project()->folder(), m_shop);
        QCOMPARE(next.composer()->draft(), "");
        QVERIFY(next.window()->sidebar());
    }

    void aRestartLosesNothingThoughTheLibraryIsClosed()
    {
        m_services->keys.isLocked = true;
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(!resultOf(workspace.library()->load()));
        QVERIFY(workspace.chats()->saveBeforeRestart());
        workspace.library()->change().conversations = {{.lines = {{.text = "Owls are birds."}}}};
        QVERIFY(!workspace.chats()->saveBeforeRestart());
        QCOMPARE(workspace.window()->notice(), "Couldn't save history.");
    }

    void saysWhyTheWindowWaits()
    {
        m_services->keys.isAsking = true;
        Workspace workspace(m_services->forWorkspace());
        workspace.library()->loadSoon();
        QTRY_COMPARE_WITH_TIMEOUT(workspace.window()->error(),
            "Your chats are not open yet. Your keyring may be asking for its password.", 10000);
        m_services->keys.close();
        QTRY_VERIFY(workspace.library()->isOpen());
        QCOMPARE(workspace.window()->error(), "");
    }

    void aLateLibraryLeavesWhatTheUserHasBegun()
    {
        store();
        m_services->keys.isLocked = true;
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(!resultOf(workspace.library()->load()));
        QCOMPARE(workspace.window()->error(), "Unlock your keyring to access Brindlark.");
        workspace.library()->change().projectFolders = {m_blog};
        workspace.library()->change().conversations = {{.lines = {{.text = "Owls are birds."}}}};
        workspace.project()->setFolder(m_blog);
        workspace.composer()->setDraft("Write about owls");
        workspace.library()->saveSoon();

        m_services->keys.isLocked = false;
        QVERIFY(resultOf(workspace.library()->load()));
        QCOMPARE(workspace.window()->error(), "");
        QCOMPARE(workspace.project()->context(), (DraftID{{}, m_blog}));
        QCOMPARE(workspace.core().approvals.access(), Access::ask);
        QCOMPARE(workspace.composer()->draft(), "Write about owls");
        QVERIFY(workspace.composer()->attachments().isEmpty());
        QCOMPARE(workspace.library()->content().projectFolders, (QList{m_blog, m_shop}));
        QCOMPARE(workspace.library()->content().threads.first().pendingDraft, "And shoes?");
        QCOMPARE(workspace.library()->content().conversations.size(), 2);
        QTRY_COMPARE(Vault::open(m_services->keys).load().conversations.size(), 2);
    }

    void aLateLibraryKeepsTheOlderOfTwoDrafts()
    {
        Library library;
        library.newDrafts = {{.folder = m_shop, .text = "Sell hats"}, {.folder = m_blog, .text = "Owls"}};
        library.conversationDrafts = {{QUuid(), "Are bats birds?"}};
        QVERIFY(LibraryWriter(Vault::open(m_services->keys)).save(library));
        m_services->keys.isLocked = true;
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(!resultOf(workspace.library()->load()));
        workspace.project()->setFolder(m_shop);
        workspace.composer()->setDraft("Sell shoes");
        SideChatSession &conversation = *workspace.sideChats()->chatSession();
        conversation.setDraft("Are larks?");

        m_services->keys.isLocked = false;
        QVERIFY(resultOf(workspace.library()->load()));
        QCOMPARE(conversation.draft(), "Are bats birds?\n\nAre larks?");
        QCOMPARE(workspace.composer()->draft(), "Sell shoes");
        workspace.chats()->beginChat();
        QCOMPARE(workspace.library()->content().newDrafts, (QList{NewDraft{m_blog, "Owls"}}));
        const ThreadInfo &kept = workspace.library()->content().threads.last();
        QCOMPARE(kept.folder, m_shop);
        QCOMPARE(kept.pendingDraft, "Sell hats");
    }

    void unsentTextIsSavedInAWhile()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(resultOf(workspace.library()->load()));
        workspace.library()->change().account.emplace().token = "t";
        QFile file(m_data->filePath("Brindlark Mac/library.sealed"));
        const QByteArray stored = content(file);
        SideChatSession &conversation = *workspace.sideChats()->chatSession();
        conversation.setDraft("Are bats birds?");
        conversation.send();
        QTRY_VERIFY(content(file) != stored);
        const QByteArray before = content(file);
        conversation.setDraft("And larks?");
        workspace.chats()->startChat();
        workspace.composer()->setDraft("Sell shoes");
        QTest::qWait(500);
        QCOMPARE(content(file), before);

        QTRY_VERIFY_WITH_TIMEOUT(content(file) != before, 15'000);
        Workspace next(m_services->forWorkspace());
        QVERIFY(resultOf(next.library()->load()));
        QCOMPARE(next.composer()->draft(), "Sell shoes");
        QCOMPARE(next.composer()->message()->caret(), 10);
        QCOMPARE(next.sideChats()->chatSession()->draft(), "Are bats birds?\n\nAnd larks?");
        QCOMPARE(next.sideChats()->chatSession()->message()->caret(), 27);
        QCOMPARE(next.library()->content().threads.first().pendingDraft, "And shoes?");
    }

    void tellsThatSavingFailsUntilItWorksAgain()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(resultOf(workspace.library()->load()));
        const auto saveWithoutFolder = [&] {
            QVERIFY(QDir(m_data->path()).rename("Brindlark Mac", "away"));
            workspace.library()->saveSoon();
            QTRY_COMPARE(workspace.window()->error(), "Couldn't save history. No such file or directory");
            QVERIFY(QDir(m_data->path()).rename("away", "Brindlark Mac"));
        };
        saveWithoutFolder();
        workspace.library()->saveSoon();
        QTRY_COMPARE(workspace.window()->error(), "");

        saveWithoutFolder();
        workspace.window()->setError("The provider is busy.");
        QVERIFY(workspace.library()->save());
        QCoreApplication::processEvents();
        QCOMPARE(workspace.window()->error(), "The provider is busy.");
    }

    void readsOnceForAllWhoAsk()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        int opened = 0;
        connect(workspace.library(), &LibraryState::opened, this, [&] { ++opened; });
        Scope scope(*workspace.window());
        const auto load = [](LibraryState *library) -> Task<> { co_await library->load(); };
        scope.start(load(workspace.library()));
        QVERIFY(workspace.library()->isLoading());
        QVERIFY(resultOf(workspace.library()->load()));
        QVERIFY(resultOf(workspace.library()->load()));
        QVERIFY(!workspace.library()->isLoading());
        QCOMPARE(opened, 1);
    }

    void endsWhileTheKeyringAsks()
    {
        m_services->keys.isAsking = true;
        {
            Workspace workspace(m_services->forWorkspace());
            workspace.library()->loadSoon();
            QTRY_VERIFY(m_services->keys.isInUse);
            QVERIFY(workspace.library()->isLoading());
        }
        QVERIFY(!m_services->keys.isInUse);
    }

    void endsWhileTheFileDoesNotAnswer()
    {
        store();
        const QByteArray file = m_data->filePath("Brindlark Mac/library.sealed").toUtf8();
        QVERIFY(unlink(file) == 0 && mkfifo(file, 0600) == 0);
        {
            Workspace workspace(m_services->forWorkspace());
            workspace.library()->loadSoon();
            QTest::qWait(50);
            QVERIFY(workspace.library()->isLoading());
        }
        // Lets the thread go that still opens it.
        QVERIFY(close(open(file, O_WRONLY | O_NONBLOCK)) == 0);
    }

    void leavesAFileAloneThatItCannotRead()
    {
        store();
        QFile file(m_data->filePath("Brindlark Mac/library.sealed"));
        QVERIFY(file.open(QFile::ReadWrite) && file.seek(100) && file.putChar('?'));
        file.close();
        const QByteArray bytes = content(file);
        {
            Workspace workspace(m_services->forWorkspace());
            QVERIFY(!resultOf(workspace.library()->load()));
            QCOMPARE(workspace.window()->error(), "Couldn't open history. The file was left unchanged.");
            workspace.window()->setSidebar(false);
            workspace.library()->change().threads = {{.folder = m_blog}};
            const QUuid chat = workspace.library()->content().threads.first().id;
            workspace.chats()->select(chat);
            workspace.chats()->rename(chat, "Owls");
            workspace.chats()->startChat();
            QCoreApplication::processEvents();
            workspace.composer()->setDraft("x");
            workspace.composer()->keepDraft();
            workspace.turn()->stop();
            QVERIFY(!workspace.library()->save());
        }
        QCOMPARE(content(file), bytes);
    }

    void aLateLibraryNeverWidensTheMode()
    {
        store();
        m_services->keys.isLocked = true;
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(!resultOf(workspace.library()->load()));
        workspace.project()->setFolder(m_shop);

        m_services->keys.isLocked = false;
        QVERIFY(resultOf(workspace.library()->load()));
        QCOMPARE(workspace.core().approvals.access(), Access::ask);
        workspace.project()->setFolder(m_shop);
        QCOMPARE(workspace.core().approvals.access(), Access::automatic);
    }

    void aFolderWithoutABirthTimeIsUsedButNotRemembered()
    {
        Workspace workspace(m_services->forWorkspace());
        // Like many FUSE and network mounts, this file system keeps none.
        workspace.project()->setFolder(QUrl::fromLocalFile("/proc/sys"));
        QVERIFY(workspace.project()->resolve());
        QVERIFY(!workspace.project()->permission());
        QCOMPARE(workspace.core().approvals.access(), Access::ask);
    }

    void whatIsStillBeingReadIsNotSaved()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        QVERIFY(resultOf(workspace.library()->load()));
        workspace.composer()->setAttachments({{.name = "ready"}, {.name = "half"}});
        workspace.composer()->setPendingImports({workspace.composer()->attachments().last().id});
        QVERIFY(workspace.library()->save());
        const Library stored = Vault::open(m_services->keys).load();
        QCOMPARE(stored.threads.first().pendingSources.size(), 1);
        QCOMPARE(stored.threads.first().pendingSources.first().name, "ready");
    }

    void manyChangesAreOneForTheViews()
    {
        store();
        Workspace workspace(m_services->forWorkspace());
        LibraryState &library = *workspace.library();
        QVERIFY(resultOf(library.load()));
        QCoreApplication::processEvents();
        int changes = 0;
        QList<QUuid> chats;
        connect(&library, &LibraryState::changed, this, [&] { ++changes; });
        connect(&library, &LibraryState::chatChanged, this, [&](const QUuid &id) { chats.append(id); });
        for (int i = 0; i < 9; ++i)
            library.changeChat(library.content().current)->lines[0].text += "!";
        QVERIFY(!library.changeChat(QUuid()));
        QVERIFY(chats.isEmpty());
        QCoreApplication::processEvents();
        QCOMPARE(chats, QList{library.content().current});
        QCOMPARE(changes, 0);
    }

private:
    // A chat of the shop with an unsent message, where edits need no question.
    void store()
    {
        Library library;
        library.threads = {{.folder = m_shop, .lines = {{.user = true, .text = "Sell hats"}}}};
        library.threads.first().pendingDraft = "And shoes?";
        library.threads.first().pendingSources = {{.name = "hats.txt"}};
        library.current = library.threads.first().id;
        library.conversations = {{.lines = {{.text = "Bats are no birds."}}}};
        library.projectFolders = {m_shop};
        library.selectedProject = m_blog;
        library.sidebarVisible = false;
        ProjectPermission permission = *ProjectPermission::of(m_shop.toLocalFile());
        permission.automatic = true;
        library.projectPermissions = {{m_shop.toLocalFile(), permission}};
        QVERIFY(LibraryWriter(Vault::open(m_services->keys)).save(library));
    }

    static QByteArray content(QFile &file)
    {
        const bool isOpen = file.open(QFile::ReadOnly);
        const QByteArray bytes = file.readAll();
        file.close();
        return isOpen ? bytes : "no file";
    }

    std::unique_ptr<QTemporaryDir> m_data;
    std::unique_ptr<TestServices> m_services;
    QUrl m_shop;
    QUrl m_blog;
};

QTEST_GUILESS_MAIN(OpeningTest)
#include "OpeningTest.moc"
