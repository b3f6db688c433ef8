#include "tests/resultOf.h"
#include "tests/TestRepository.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"
#include "workspace/git/Git.h"

class GitViewsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<GitHome> home;
    std::unique_ptr<TestRepository> project, origin;
    std::unique_ptr<TestWindow> ui;

    GitPanelState &panel() { return *ui->workspace.git()->panel(); }
    bool isEnabled(const QString &name) { return ui->find(name)->isEnabled(); }
    QString shown(const QString &name, const char *property = "title")
    {
        const QQuickItem *item = ui->find(name);
        return item ? item->property(property).toString() : QString();
    }
    QString focused() { return ui->window->activeFocusItem()->objectName(); }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(ui->window, key, modifiers); }

    void settle()
    {
        const auto isIdle = [this] { return !panel().isBusy() && !ui->workspace.git()->clone()->isBusy(); };
        QVERIFY(QTest::qWaitFor(isIdle, 30'000));
    }
    void press(const QString &name)
    {
        ui->press(name);
        settle();
    }
    void open()
    {
        key(Qt::Key_G, Qt::ControlModifier | Qt::ShiftModifier);
        settle();
    }

private slots:
    void init()
    {
        home = std::make_unique<GitHome>();
        qputenv("XDG_DATA_HOME", home->path("data").toUtf8());
        project = std::make_unique<TestRepository>();
        origin = std::make_unique<TestRepository>();
        ui = std::make_unique<TestWindow>();
        QVERIFY(resultOf(ui->workspace.library()->load()));
        ui->workspace.chats()->open({{}, QUrl::fromLocalFile(project->path())}, false);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }
    void cleanup()
    {
        ui.reset();
        home.reset();
    }

    void goesFromAPlainFolderToAPushedCommit()
    {
        home->write(".gitconfig", "");
        project->write("a.txt", "one\n");
        origin->sh("git init -q --bare");
        open();
        press("Initialize repository");
        ui->type("Ada\tada@example.invalid");
        key(Qt::Key_Return);
        settle();
        QCOMPARE(focused(), "Commit message");

        ui->type("First <b>one</b>");
        QVERIFY(!isEnabled("commit"));
        press("Stage a.txt");
        QTRY_VERIFY(ui->find("patch"));
        QCOMPARE(shown("commit"), "Commit 1 staged");
        QCOMPARE(focused(), "Commit message");
        key(Qt::Key_Return, Qt::ControlModifier);
        settle();
        QCOMPARE(shown("gitStatus"), "Committed locally");
        QCOMPARE(shown("nothingToReview"), "Working tree clean");
        QCOMPARE(shown("Commit message", "text"), "");

        press("Connect remote…");
        ui->type(origin->path().toUtf8());
        press("Connect");
        press("Push…");
        key(Qt::Key_Escape);
        QVERIFY(ui->workspace.window()->gitOpen());
        QCOMPARE(origin->sh("git for-each-ref"), "");
        press("Push…");
        key(Qt::Key_Return);
        settle();
        QCOMPARE(shown("gitStatus"), "Push complete");
        QCOMPARE(origin->sh("git log --format='%an %s' main"), "Ada First <b>one</b>");
        QVERIFY(ui->find("upstream"));

        press("choose History");
        QVERIFY(ui->find("commit First <b>one</b>"));
        QTRY_COMPARE(shown("changedFiles"), "a.txt");
        key(Qt::Key_Escape);
        QVERIFY(!ui->workspace.window()->gitOpen());
    }

    void reachesEverythingByKeyboard()
    {
        project->begin();
        project->sh("touch b c; git add b; git init -q sub");
        open();
        QTRY_VERIFY(ui->find("staged b"));
        ui->find("staged b")->forceActiveFocus(Qt::TabFocusReason);
        key(Qt::Key_Down);
        QCOMPARE(focused(), "changed c");
        QCOMPARE(shown("patchPath"), "c");
        key(Qt::Key_Tab);
        QCOMPARE(focused(), "Stage c");
        key(Qt::Key_Tab);
        QCOMPARE(focused(), "Wrap lines");

        QVERIFY(!isEnabled("Stage sub/"));
        press("changed sub/");
        QTRY_VERIFY(shown("gitFailure", "text").contains("a repository of its own"));
    }

    void saysWhatRunsInARepositoryOfTheAgent()
    {
        project->begin();
        project->sh("git init -q shop; cd shop; touch a; chmod +x .git/hooks/*");
        ui->workspace.project()->rememberFolder(project->path());
        ui->workspace.chats()->open({{}, QUrl::fromLocalFile(project->path("shop"))}, false);
        open();
        const QString warning = "The agent of “" + project->path().section('/', -1) + "” may have written";
        const auto warnsAfter = [&](const QString &script) {
            project->sh("cd shop; " + script);
            press("Refresh repository");
            return ui->find("gitStatus") && shown("gitStatus").startsWith(warning);
        };
        QVERIFY(!warnsAfter("true"));
        QVERIFY(warnsAfter("git config remote.x.promisor true"));
        QVERIFY(!warnsAfter("git config --unset remote.x.promisor"));
        // A commit tries known solutions of conflicts with it.
        QVERIFY(warnsAfter("git config merge.x.driver true"));
        QVERIFY(!warnsAfter("git config --unset merge.x.driver"));
        // These count only after the switch.
        QVERIFY(warnsAfter("git config includeIf.onbranch:other.path more"));
        QVERIFY(!warnsAfter("git config --unset includeIf.onbranch:other.path"));
        QVERIFY(warnsAfter("git config extensions.worktreeConfig true; ln -s ../more .git/config.worktree"));
        QVERIFY(!warnsAfter("git config --unset extensions.worktreeConfig"));
        QVERIFY(warnsAfter("ln -s ../../missing .git/hooks/post-checkout"));
        QVERIFY(!warnsAfter("rm .git/hooks/post-checkout"));
        QVERIFY(warnsAfter("mv .git/config settings; ln -s ../settings .git/config"));
        QVERIFY(!warnsAfter("mv settings .git/config"));
        QVERIFY(warnsAfter("cp /bin/true .git/hooks/pre-commit"));
        QVERIFY(warnsAfter("rm .git/hooks/pre-commit; git init -q --separate-git-dir=store"));
    }

    void canBeClosedWhenGitHangsInReading()
    {
        project->begin();
        project->sh("mkfifo .gitignore");
        key(Qt::Key_G, Qt::ControlModifier | Qt::ShiftModifier);
        QTRY_VERIFY_WITH_TIMEOUT(isEnabled("Close Git"), 30'000);
        QCOMPARE(shown("gitWorking"), "Reading repository");
        key(Qt::Key_Escape);
        QVERIFY(!ui->workspace.window()->gitOpen());

        project->sh("rm .gitignore");
        open();
        QCOMPARE(shown("nothingToReview"), "Working tree clean");
    }

    void switchesBranchesFromTheMenu()
    {
        project->begin();
        project->connect(*origin);
        project->sh("git push -q origin main:theirs; git switch -q --detach");
        open();
        QCOMPARE(shown("branchMenu"), "Detached HEAD");
        QVERIFY(shown("gitStatus").startsWith("To commit, switch to a branch"));
        QVERIFY(isEnabled("Fetch") && !isEnabled("Push…"));
        for (const char *name : {"branchMenu", "Track remote branch", "choose origin/theirs"})
            press(name);
        QCOMPARE(shown("gitStatus"), "Tracking origin/theirs");

        press("branchMenu");
        QVERIFY(!isEnabled("choose theirs"));
        press("New branch…");
        QCOMPARE(shown("branchMenu", "hovered"), "false");
        ui->type("mine");
        press("Create and switch");
        QCOMPARE(shown("branchMenu"), "mine");
        press("branchMenu");
        press("choose main");
        QCOMPARE(project->sh("git branch --show-current"), "main");
    }

    void offersNothingWhileGitOrTheAgentWorks()
    {
        project->begin();
        project->sh("echo two >> a.txt; git add a.txt; cd .git/hooks;"
                    "printf '#!/bin/sh\\nuntil [ -e ~/go ]; do sleep 0.02; done; echo No >&2; exit 1' > pre-commit;"
                    "chmod +x pre-commit");
        open();
        ui->type("Second");
        ui->workspace.turn()->setStatus("Working");
        key(Qt::Key_Return, Qt::ControlModifier);
        QVERIFY(!panel().isBusy() && !isEnabled("branchMenu") && isEnabled("Refresh repository"));
        QCOMPARE(shown("gitStatus"), "Finish or stop the running task before updating Git.");
        ui->workspace.turn()->setStatus({});

        ui->press("commit");
        // Longer than a read can keep the panel open.
        QTest::qWait(3'500);
        key(Qt::Key_Escape);
        QVERIFY(ui->workspace.window()->gitOpen() && !isEnabled("Close Git") && !isEnabled("Unstage all"));
        QCOMPARE(shown("gitWorking"), "Committing");
        home->write("go");
        settle();
        QCOMPARE(shown("gitFailure", "text"), "No");
        QCOMPARE(shown("Commit message", "text"), "Second");
    }

    void clonesIntoANewFolderAndOpensIt()
    {
        project->begin();
        origin->sh(QString("git clone -q --bare %1 app.git").arg(project->path()));
        FakeFileDialogs &dialogs = ui->services.dialogs;
        press("projectOptions");
        press("cloneRepository");
        ui->type(" ");
        key(Qt::Key_Return);
        QVERIFY(!dialogs.isOpen());
        ui->type(origin->path("app.git/ ").toUtf8());
        key(Qt::Key_Return);
        QCOMPARE(dialogs.asked.last().start, "app");
        dialogs.answer(home->path());
        settle();
        QCOMPARE(shown("gitFailure", "text"), "Choose a new folder for the clone.");

        press("Choose destination…");
        dialogs.answer(home->path("app"));
        settle();
        QVERIFY(!ui->workspace.window()->cloning());
        QCOMPARE(ui->workspace.project()->path(), home->path("app"));
        QCOMPARE(home->read("app/a.txt"), "one\n");
    }
};

QTEST_MAIN(GitViewsTest)
#include "GitViewsTest.moc"
