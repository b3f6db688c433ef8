#include "tests/TestServices.h"
#include "workspace/chats/Chats.h"
#include "workspace/Workspace.h"

#include <QDir>
#include <QTemporaryDir>
#include <QTest>

/// Moving between chats and projects, and what is kept on the way.
class SwitchingTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_place = std::make_unique<QTemporaryDir>();
        m_shop = folder("shop");
        m_blog = folder("blog");
        m_services = std::make_unique<TestServices>();
        m_workspace = std::make_unique<Workspace>(m_services->forWorkspace());
        library().change().threads = {{.folder = m_shop}, {.folder = m_blog}};
        m_hats = library().content().threads[0].id;
        m_owls = library().content().threads[1].id;
        chats().select(m_hats);
    }

    void cleanup() { m_workspace.reset(); }

    void eachContextKeepsItsMessage()
    {
        composer().setDraft("More hats");
        composer().setAttachments({{.name = "hats.txt"}});
        chats().select(m_owls);
        QCOMPARE(project().context(), (DraftID{m_owls, m_blog}));
        QCOMPARE(composer().draft(), "");
        chats().select();
        QCOMPARE(project().context(), (DraftID{{}, m_blog}));
        composer().setDraft("A new chat");
        chats().startChat();
        QCOMPARE(project().context(), DraftID());
        QCOMPARE(composer().draft(), "");
        chats().select(m_hats);
        QCOMPARE(composer().draft(), "More hats");
        QCOMPARE(composer().attachments().size(), 1);
        chats().goBack();
        chats().goBack();
        QCOMPARE(composer().draft(), "A new chat");
        chats().goForward();
        chats().goForward();
        QCOMPARE(project().context().thread, m_hats);
        QVERIFY(!chats().canGoForward());
        // A request that failed there has given its text back.
        library().changeChat(m_owls)->pendingDraft = "Owls?";
        chats().select(m_owls);
        QCOMPARE(composer().message()->caret(), 5);
    }

    void aBranchEndsWithAReplyOrBeforeAMessage()
    {
        const QList<Line> lines{{.user = true, .text = QString("Hats"), .previousProject = true, .sources = {{}}},
            {.text = QString("Here")}, {.user = true, .text = QString("More"), .sources = {{.name = "hats.txt"}}},
            {.text = QString("There")}};
        *library().changeChat(m_hats) = {
            .id = m_hats, .folder = m_shop, .lines = lines, .pinned = true, .sitePath = "index.html"};
        composer().setDraft("Unsent");

        chats().branch(lines[2].id);
        const ThreadInfo branch = library().content().threads.first();
        QCOMPARE(project().context(), (DraftID{branch.id, m_shop}));
        QCOMPARE(branch.lines, lines.first(2));
        QCOMPARE(branch.sitePath, "index.html");
        QVERIFY(!branch.pinned);
        QCOMPARE(composer().draft(), "More");
        QCOMPARE(composer().attachments(), lines[2].sources);

        chats().branch(lines[1].id);
        QCOMPARE(library().currentChat()->title(), "Branch · Branch · Hats");
        QCOMPARE(library().currentChat()->lines, lines.first(2));
        QCOMPARE(composer().draft(), "");

        // The attachments belong to a project that the chat has left.
        chats().branch(lines[0].id);
        QVERIFY(library().currentChat()->lines.isEmpty());
        QCOMPARE(composer().draft(), "Hats");
        QVERIFY(composer().attachments().isEmpty());

        chats().select(m_hats);
        QCOMPARE(library().currentChat()->lines, lines);
        QCOMPARE(composer().draft(), "Unsent");
        turn().begin(m_hats, "Working");
        chats().branch(lines[1].id);
        QCOMPARE(project().context().thread, m_hats);
    }

    void aTurnGoesOnUnlessItMayDoEverything()
    {
        turn().begin(m_hats, "Working");
        turn().setRunProject(ProjectPermission::of(m_shop.toLocalFile()));
        const QUuid run = turn().run();
        chats().select(m_owls);
        QVERIFY(turn().inBackground());
        QCOMPARE(turn().run(), run);
        approvals().setAccess(Access::automatic);
        chats().showRun();
        QVERIFY(!turn().inBackground());
        QCOMPARE(approvals().access(), Access::ask);
        approvals().setAccess(Access::automatic);
        emit project().accessChanged();
        QCOMPARE(approvals().access(), Access::ask);

        approvals().setAccess(Access::full);
        chats().select(m_owls);
        QVERIFY(!turn().isRunning());
        QVERIFY(turn().run() != run);
        QCOMPARE(approvals().access(), Access::ask);
    }

    void aNewMessageMovesIntoTheProjectThatIsOpenedForIt()
    {
        chats().startChat();
        composer().setDraft("Make a page");
        chats().moveDraftToEmptyChat(m_blog);
        QCOMPARE(project().context(), (DraftID{{}, m_blog}));
        QCOMPARE(composer().draft(), "Make a page");
        // What was written there before stays.
        chats().startChat();
        QCOMPARE(composer().draft(), "");
        composer().setDraft("Another page");
        chats().moveDraftToEmptyChat(m_blog);
        QCOMPARE(composer().draft(), "Make a page");
        chats().startChat();
        QCOMPARE(composer().draft(), "Another page");
    }

    void aDeletedChatLeavesNothingBehind()
    {
        const QString shop = m_shop.toLocalFile();
        project().rememberFolder(shop);
        library().change().projectPermissions[shop].commandsByChat = {{m_hats, {"ls"}}, {m_owls, {"cat"}}};
        chats().select(m_owls);
        chats().select(m_hats);
        chats().rename(m_hats, "  Hats ");
        chats().rename(m_hats, "  ");
        QCOMPARE(library().currentChat()->title(), "Hats");
        turn().setStatus("Working");
        chats().deleteChat(m_hats);
        QVERIFY(library().chat(m_hats));
        turn().stop();
        chats().deleteChat(m_hats);
        QVERIFY(!library().chat(m_hats));
        QCOMPARE(project().context(), (DraftID{{}, m_shop}));
        QCOMPARE(library().content().projectPermissions[shop].commandsByChat.keys(), QList{m_owls});
        chats().goBack();
        QCOMPARE(project().context().thread, m_owls);
        chats().goBack();
        QCOMPARE(project().context().thread, QUuid());
    }

    void aWaitingMessageIsDroppedWhenItChanges()
    {
        const Source file{.name = "a.txt"};
        composer().setAttachments({file});
        composer().sendAfterImport([] {});
        composer().setAttachments({{.id = file.id, .name = "a.txt", .text = "read"}});
        composer().setDraft(composer().draft());
        QVERIFY(composer().sendsAfterImport());
        composer().setDraft("!");
        QVERIFY(!composer().sendsAfterImport());
        composer().sendAfterImport([] {});
        composer().setAttachments({});
        QVERIFY(!composer().sendsAfterImport());
        composer().sendAfterImport([] {});
        m_workspace->window()->setMode(WindowState::Mode::chat);
        QVERIFY(!composer().sendsAfterImport());
    }

    void aMessageTakesSixAttachments()
    {
        composer().setAttachments(QList<Source>(5));
        QVERIFY(composer().attach({.name = "sixth"}));
        QCOMPARE(m_workspace->window()->error(), "");
        QVERIFY(!composer().attach({.name = "seventh"}));
        QCOMPARE(composer().attachments().last().name, "sixth");
        QCOMPARE(m_workspace->window()->error(), "Attach up to six sources per message.");
    }

    void eachModelKeepsItsEffort()
    {
        const auto effort = [&] { return composer().effort(); };
        const QUuid run = turn().run();
        composer().changeEffort(Effort::xhigh);
        QCOMPARE(turn().run(), run); // There is no agent that would have to go.
        composer().selectCodeModel(ChatModel::uncensored, false);
        QCOMPARE(composer().codeModel(), ChatModel::privateAI);
        composer().selectCodeModel(ChatModel::uncensored, true);
        QCOMPARE(effort(), Effort::medium);
        composer().changeEffort(Effort::xhigh);
        QCOMPARE(effort(), Effort::medium);
        composer().changeEffort(Effort::low);
        composer().selectCodeModel(ChatModel::privateAI, false);
        QCOMPARE(effort(), Effort::xhigh);
        turn().setStatus("Working");
        composer().changeEffort(Effort::low);
        composer().selectCodeModel(ChatModel::uncensored, true);
        QCOMPARE(effort(), Effort::xhigh);
        QCOMPARE(composer().codeModel(), ChatModel::privateAI);
    }

    void aFolderThatWasReplacedMustBeChosenAgain()
    {
        project().rememberFolder(m_shop.toLocalFile());
        const QString shop = m_shop.toLocalFile(), moved = m_place->filePath("moved");
        QVERIFY(QDir().rename(shop, moved) && QDir().mkdir(shop));
        chats().startChat();
        chats().select(m_hats);
        QVERIFY(project().needsReconnect());
        QVERIFY(!guard().resolveSavedProject());
        chats().reconnectProject(m_blog);
        QVERIFY(m_workspace->window()->error().startsWith("Choose the original project folder."));
        QVERIFY(project().needsReconnect());
        chats().reconnectProject(m_shop);
        QVERIFY(!project().needsReconnect());
        QCOMPARE(library().content().current, m_hats);
        QCOMPARE(m_workspace->window()->error(), "");
        QCOMPARE(m_workspace->window()->notice(), "Connected to shop");
    }

    void aFolderAmongOtherPeoplesFilesIsLookedAtWhenItIsWanted()
    {
        qputenv("HOME", m_place->path().toUtf8());
        const QUrl papers = folder("Documents/papers");
        chats().open({{}, papers}, true);
        QVERIFY(project().folderCheckPending() && !project().needsReconnect());
        QVERIFY(guard().resolveSavedProject());
        QVERIFY(!project().folderCheckPending());
        QVERIFY(library().content().projectPermissions[papers.toLocalFile()].matches(papers.toLocalFile()));
        chats().open({{}, folder("Documentation")}, true);
        QVERIFY(!project().folderCheckPending());
    }

    void disconnectingEndsWhatUsesTheFolder()
    {
        composer().setDraft("More hats");
        turn().begin(m_hats, "Working");
        const QUuid agreed = project().accessContext();
        guard().disconnectProject();
        QVERIFY(!turn().isRunning());
        QVERIFY(project().needsReconnect());
        QVERIFY(project().accessContext() != agreed);
        QCOMPARE(library().currentChat()->pendingDraft, "More hats");
        QVERIFY(guard().resolveSavedProject());
        guard().disconnectProject();
        QVERIFY(m_workspace->window()->error().startsWith("The project folder changed."));
    }

    void anUnsentMessageForANewChatMovesToOneWithoutAProject()
    {
        chats().select();
        composer().setDraft("For a new chat");
        chats().clearDraftProject();
        QCOMPARE(project().context(), DraftID());
        QCOMPARE(composer().draft(), "For a new chat");
    }

private:
    QUrl folder(const QString &name)
    {
        const QString path = QDir(m_place->path()).canonicalPath() + '/' + name;
        QDir().mkpath(path);
        return QUrl::fromLocalFile(path);
    }

    LibraryState &library() { return *m_workspace->library(); }
    CurrentProject &project() { return *m_workspace->project(); }
    ApprovalState &approvals() { return m_workspace->core().approvals; }
    Turn &turn() { return *m_workspace->turn(); }
    Composer &composer() { return *m_workspace->composer(); }
    ProjectGuard &guard() { return m_workspace->core().guard; }
    Chats &chats() { return *m_workspace->chats(); }

    std::unique_ptr<QTemporaryDir> m_place;
    std::unique_ptr<TestServices> m_services;
    std::unique_ptr<Workspace> m_workspace;
    QUrl m_shop;
    QUrl m_blog;
    QUuid m_hats;
    QUuid m_owls;
};

QTEST_GUILESS_MAIN(SwitchingTest)
#include "SwitchingTest.moc"
