#include "tests/TestRepository.h"
#include "tests/TestServices.h"
#include "workspace/git/Git.h"
#include "workspace/Workspace.h"

#include <QSignalSpy>
#include <QTest>

using namespace Qt::StringLiterals;

// A workspace whose project is a repository with one commit.
struct GitProject
{
    GitHome home;
    TestRepository project, origin;
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    GitPanelState &panel = *workspace.git()->panel();
    GitReview &review = *panel.review();

    GitProject()
    {
        project.begin();
        workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));
    }
};

class GitPanelTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<GitProject> test;

    void settle()
    {
        const auto isIdle = [this] {
            return !test->panel.isBusy() && (test->review.currentRow() < 0 || !test->review.patch()->isReading());
        };
        QVERIFY(QTest::qWaitFor(isIdle, 30'000));
    }
    void open()
    {
        test->workspace.git()->showGit();
        settle();
    }
    void refreshAfter(const QString &script)
    {
        test->project.sh(script);
        test->panel.refresh();
        settle();
    }
    void type(const char *field, const QString &text) { test->panel.forms()->setProperty(field, text); }

    // The titles of the rows, with ">" before the chosen one.
    QString changes()
    {
        QAbstractItemModel *rows = test->review.changes();
        QStringList titles;
        for (int row = 0; row < rows->rowCount(); ++row) {
            const QString title = rows->index(row, 0).data(rows->roleNames().key("title")).toString();
            titles.append(row == test->review.currentRow() ? '>' + title : title);
        }
        return titles.join(", ");
    }
    void move(int row)
    {
        test->review.move(row);
        settle();
    }

private slots:
    void init() { test = std::make_unique<GitProject>(); }
    void cleanup() { test.reset(); }

    void theChoiceFollowsItsFileThroughTheSections()
    {
        test->project.sh("echo two >> a.txt; git add a.txt; echo three >> a.txt; echo new > b.txt");
        open();
        QCOMPARE(changes(), "Staged · 1, >a.txt, Changes · 2, a.txt, b.txt");
        QVERIFY(test->review.patch()->text().contains("+two"));
        test->review.select(3);
        settle();
        QVERIFY(test->review.patch()->text().contains("+three"));

        move(4);
        QCOMPARE(changes(), "Staged · 2, a.txt, >b.txt, Changes · 1, a.txt");
        move(0);
        QCOMPARE(changes(), "Changes · 2, a.txt, >b.txt");
        refreshAfter("rm b.txt");
        QCOMPARE(changes(), "Changes · 1, >a.txt");
        refreshAfter("echo again > b.txt");
        QCOMPARE(changes(), "Changes · 2, a.txt, >b.txt");
    }

    void stagesANameByItsBytesAndLeavesARepositoryOut()
    {
        test->project.sh(R"(echo 1 > $'caf\xe9'; echo 2 > $'two\nlines'; git clone -q . inner)");
        open();
        QCOMPARE(changes(), "Changes · 3, >caf\uFFFD, inner/, two↵lines");
        QVERIFY(test->review.patch()->text().contains("+1"));
        move(0);
        QCOMPARE(changes(), "Staged · 2, >caf\uFFFD, two↵lines, Changes · 1, inner/");
        move(4);
        QCOMPARE(changes(), "Staged · 2, >caf\uFFFD, two↵lines, Changes · 1, inner/");
    }

    void saysWhatGitHasNotStaged()
    {
        const TestFolder other;
        test->project.sh(QString("git clone -q . sub; git -c protocol.file.allow=always submodule -q add ./ sub 2>&1;"
                                 "git commit -qm Sub; git worktree add -q '%1/tree'; cd '%1/tree';"
                                 "git -c protocol.file.allow=always submodule -q update --init; echo b > b;"
                                 "git -C sub commit -qm Moved --allow-empty")
                .arg(other.path()));
        test->workspace.project()->setFolder(QUrl::fromLocalFile(other.path("tree")));
        open();
        QCOMPARE(changes(), "Changes · 2, >sub, b");
        move(0);
        QCOMPARE(changes(), "Staged · 1, >b, Changes · 1, sub");
        QVERIFY2(test->panel.failure().startsWith("Still unstaged: sub."), qPrintable(test->panel.failure()));
    }

    void aConflictIsStagedOnlyByItself()
    {
        test->project.sh("git switch -qc other; echo theirs > a.txt; echo b > b.txt; git add .; git commit -qm Theirs;"
                         "git switch -q main; echo ours > a.txt; git commit -qam Ours; git merge other || true");
        open();
        type("message", "Merge");
        move(2);
        QCOMPARE(changes(), "Staged · 1, >b.txt, Changes · 1, a.txt");
        QVERIFY(!test->panel.canCommit());
        move(3);
        test->panel.commit();
        settle();
        QCOMPARE(test->panel.status(), "Committed locally");
        QCOMPARE(test->project.sh("git log -1 --format=%p | wc -w"), "2");
    }

    void commitsOnlyWhatWasShown()
    {
        test->project.sh("echo two >> a.txt; git add a.txt");
        open();
        type("message", "Second");
        test->project.sh("echo unseen >> a.txt; git add a.txt");
        test->panel.commit();
        settle();
        QVERIFY(test->panel.failure().startsWith("The branch or staged files changed."));
        QVERIFY(test->review.patch()->text().contains("+unseen"));
        QCOMPARE(test->panel.forms()->message(), "Second");

        test->panel.commit();
        settle();
        QCOMPARE(test->panel.failure(), "");
        QCOMPARE(test->panel.forms()->message(), "");
        QCOMPARE(test->project.sh("git log --format=%s"), "Second\nFirst");
    }

    void syncsOnlyWhatWasConfirmed_data()
    {
        QTest::addColumn<bool>("push");
        QTest::addColumn<QString>("meanwhile");
        QTest::newRow("a commit") << true << "git commit -q --allow-empty -m Unseen";
        QTest::newRow("another branch") << true << "git switch -qc other";
        QTest::newRow("another address") << true << "git remote set-url origin \"$(git remote get-url origin)/\"";
        QTest::newRow("a new file before a pull") << false << "touch b.txt";
    }
    void syncsOnlyWhatWasConfirmed()
    {
        QFETCH(bool, push);
        QFETCH(QString, meanwhile);
        test->project.connect(test->origin);
        open();
        test->panel.prepare(push);
        settle();
        QCOMPARE(test->panel.confirmation().toMap()["url"], test->origin.path());
        test->project.sh(meanwhile);
        test->panel.sync();
        settle();
        QCOMPARE(test->panel.failure(), "Repository changed. Review and try again.");
        QCOMPARE(test->origin.sh("git for-each-ref"), "");
    }

    void choosesTheLikeliestRemote_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QString>("remote");
        QTest::newRow("of the upstream") << "git remote add origin /a; git remote add up .; git fetch -q up;"
                                            "git branch -qu up/main"
                                         << "up";
        QTest::newRow("origin") << "git remote add backup /a; git remote add origin /b"
                                << "origin";
        QTest::newRow("the first") << "git remote add backup /a; git remote add mirror /b"
                                   << "backup";
        QTest::newRow("none") << "true"
                              << "";
    }
    void choosesTheLikeliestRemote()
    {
        QFETCH(QString, script);
        QFETCH(QString, remote);
        test->project.sh(script);
        open();
        QCOMPARE(test->panel.remote(), remote);
    }

    void aFormStaysUntilItsActionHasSucceeded()
    {
        test->project.connect(test->origin);
        open();
        GitForms &forms = *test->panel.forms();
        forms.setProperty("shown", QVariant::fromValue(GitForms::Kind::remote));
        type("address", "/elsewhere");
        test->panel.connectRemote();
        settle();
        QVERIFY(test->panel.failure().contains("origin already exists"));
        QCOMPARE(forms.shown(), GitForms::Kind::remote);

        type("remoteName", "backup");
        test->panel.connectRemote();
        settle();
        QCOMPARE(test->panel.remote(), "backup");
        QCOMPARE(forms.shown(), GitForms::Kind::none);
        QCOMPARE(forms.address(), "");

        refreshAfter("git config user.email ''");
        QCOMPARE(forms.shown(), GitForms::Kind::identity);
        type("name", "Half typed");
        refreshAfter("true");
        QCOMPARE(forms.identity().name, "Half typed");
    }

    void refusesAFolderThatIsNoLongerTheProject_data()
    {
        QTest::addColumn<bool>("isReplaced");
        QTest::newRow("another project") << false;
        QTest::newRow("another folder at its path") << true;
    }
    void refusesAFolderThatIsNoLongerTheProject()
    {
        QFETCH(bool, isReplaced);
        test->workspace.project()->rememberFolder(test->project.path());
        open();
        if (isReplaced)
            test->project.sh("mv $PWD ~/former; cp -r ~/former $PWD");
        else
            test->workspace.project()->setFolder(QUrl::fromLocalFile(test->origin.path()));
        type("branch", "other");
        test->panel.createBranch();
        QVERIFY(!test->panel.isBusy());
        QCOMPARE(test->panel.failure(), "Reconnect this project before using Git.");

        test->workspace.window()->setGitOpen(false);
        test->workspace.git()->showGit();
        QCOMPARE(test->workspace.window()->gitOpen(), !isReplaced);
    }

    void aCommitOutlastsTheSheet()
    {
        test->project.sh(
            "echo two >> a.txt; git add a.txt; cd .git/hooks;"
            "printf '#!/bin/sh\\nuntil [ -e ~/go ]; do sleep 0.02; done' > pre-commit; chmod +x pre-commit");
        open();
        type("message", "Second");
        test->panel.commit();
        test->panel.refresh();
        QCOMPARE(test->panel.status(), "Committing");
        test->workspace.window()->setGitOpen(false);
        const QSignalSpy reloads(test->workspace.project(), &CurrentProject::filesChanged);
        test->home.write("go");
        settle();
        QCOMPARE(test->project.sh("git log -1 --format=%s"), "Second");
        QTRY_VERIFY(!reloads.isEmpty());
        open();
        QCOMPARE(test->panel.status(), "");
    }

    void followsAnEditorAndATerminal()
    {
        test->project.sh("echo b > b.txt");
        open();
        type("message", "Half a sent");
        const auto comeBack = [this] { test->workspace.project()->touchFiles(); };
        QSignalSpy states(&test->panel, &GitPanelState::stateChanged);

        test->project.sh("echo more >> b.txt");
        comeBack();
        QTRY_VERIFY(test->review.patch()->text().contains("+more"));
        test->project.sh("echo two >> a.txt; git add b.txt; git switch -qc other");
        comeBack();
        QTRY_COMPARE(changes(), "Staged · 1, >b.txt, Changes · 1, a.txt");
        QCOMPARE(test->panel.branch(), "other");
        QVERIFY(test->panel.canCommit() && states.isEmpty());
    }

    void showsEachFileOfACommit()
    {
        test->project.sh("echo two >> a.txt; echo new > b.txt; git add .; git commit -qm Two;"
                         "git commit -q --allow-empty -m Empty");
        open();
        GitPatch &patch = *test->review.patch();
        test->review.showHistory(true);
        settle();
        QCOMPARE(patch.paths(), QStringList());
        QCOMPARE(patch.text(), "");

        test->review.select(1);
        settle();
        QCOMPARE(patch.paths(), QStringList({"a.txt", "b.txt"}));
        patch.choose(1);
        settle();
        QCOMPARE(patch.path(), "b.txt");
        QVERIFY(patch.text().contains("+new"));

        refreshAfter("git commit -q --allow-empty -m Later");
        QCOMPARE(test->review.currentRow(), 2);
        refreshAfter("git reset -q --hard HEAD~3");
        QCOMPARE(test->review.currentRow(), 0);
    }
};

QTEST_GUILESS_MAIN(GitPanelTest)
#include "GitPanelTest.moc"
