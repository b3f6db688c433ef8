#include "engine/changes/GitChanges.h"
#include "engine/git/GitRepository.h"
#include "platform/Sandbox.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"

// Each program that its settings name leaves a mark of its own in the home.
static const QString fillWithTraps = R"sh(
    mkdir -p ~/marks hooks; git init -q --bare ~/bare.git; git remote add origin ~/bare.git
    git push -qu origin main; echo two > a.txt; git commit -qam Second; git branch side @~
    mark() { git config "$1" "touch ~/marks/$1; ${2:-cat}"; }
    mark filter.trap.clean; mark filter.trap.smudge; git config filter.trap.required true; echo '* filter=trap' > .gitattributes
    for key in core.fsmonitor core.pager core.editor core.sshCommand core.askPass core.alternateRefsCommand core.gitProxy \
        credential.helper diff.external diff.trap.command diff.trap.textconv merge.trap.driver gpg.program; do mark $key; done
    mark remote.origin.uploadpack git-upload-pack; mark remote.origin.receivepack git-receive-pack
    git config core.hooksPath hooks; git config alias.status '!touch ~/marks/alias'
    for hook in pre-commit post-checkout post-merge pre-push post-index-change reference-transaction; do
        printf '#!/bin/sh\ntouch ~/marks/hook\n' > hooks/$hook; chmod +x hooks/$hook
    done
    ln -s worktrees .git/worktrees # Over such a loop bubblewrap can bind nothing.
    echo three > a.txt; touch -d yesterday .gitattributes; echo hooks > .git/info/exclude)sh";

using Act = std::function<void(const GitRepository &git)>;

/// What git runs in a folder that somebody else has filled.
class HostileRepositoryTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (const QString refusal = problemOf(Sandbox::check()); !refusal.isEmpty())
            QSKIP(qPrintable(refusal));
    }

    void runsOnlyWhatTheUserExpects_data()
    {
        QTest::addColumn<Act>("act");
        QTest::addColumn<QString>("marks");
        const Act look = [](const GitRepository &git) {
            const QString commit = resultOf(git.snapshot()).head();
            QVERIFY(resultOf(git.diff("a.txt", false)).contains("+three"));
            resultOf(git.diff(".gitattributes", false));
            resultOf(git.filesOfCommit(commit));
            resultOf(git.patchOfCommit(commit, "a.txt"));
            const FileSummary summary = resultOf(GitChanges::inspect({.folder = git.folder(), .review = true}));
            QCOMPARE(summary.files.size(), 2);
            for (const Change &change : summary.files)
                resultOf(GitChanges::details(change, git.folder()));
        };
        const Act stage = [](const GitRepository &git) {
            resultOf(git.stage({"a.txt", ".gitattributes"}));
            resultOf(git.unstage({"a.txt"}));
            QCOMPARE(resultOf(git.snapshot()).stagedEntries.size(), 1);
        };
        const Act configure = [](const GitRepository &git) {
            resultOf(git.setIdentity("Ada", "ada@example.invalid"));
            resultOf(git.addRemote("other", "/other"));
            resultOf(git.fetch("origin"));
        };
        QTest::newRow("look") << look << "";
        QTest::newRow("stage") << stage << "";
        QTest::newRow("fetch") << configure << "";
        QTest::newRow("push") << Act([](const GitRepository &git) { resultOf(git.push("origin", "main")); }) << "hook";
        QTest::newRow("switch") << Act([](const GitRepository &git) {
            resultOf(git.stage({"a.txt"}));
            resultOf(git.commit("Third", {}));
            // Git reads a file again whose time has changed.
            QProcess::execute("touch", {"-d", "yesterday", git.folder() + "/a.txt"});
            resultOf(git.switchBranch("side", false));
        }) << "filter.trap.clean filter.trap.smudge hook";
    }
    void runsOnlyWhatTheUserExpects()
    {
        QFETCH(Act, act);
        const GitHome home;
        const TestRepository repository;
        repository.begin();
        repository.sh(fillWithTraps);
        repository.sh("rm -f ~/marks/*");
        act(GitRepository(repository.path()));
        QTEST(QString(repository.sh("ls ~/marks | xargs")), "marks");

        repository.sh("rm -f ~/marks/*; git add -A; git fetch -q; git push -q origin @:refs/heads/new");
        QCOMPARE(repository.sh("ls ~/marks | xargs"), "core.fsmonitor filter.trap.clean hook remote.origin.receivepack "
                                                      "remote.origin.uploadpack");
    }

    void fetchesNoMissingObject()
    {
        const GitHome home;
        const TestRepository repository;
        repository.begin();
        repository.sh(R"(echo two > a.txt; git commit -qam Second; git config extensions.partialClone origin
            git config remote.origin.promisor true; git config protocol.ext.allow always
            git config remote.origin.url "ext::touch $HOME/mark"
            object=$(git rev-parse @:a.txt); rm -f .git/objects/${object::2}/${object:2}; echo three > a.txt)");
        const GitRepository git(repository.path());
        const QString commit = resultOf(git.snapshot()).head();
        QVERIFY(problemOf(git.diff("a.txt", false)).contains("unable to read"));
        QVERIFY(problemOf(git.patchOfCommit(commit, "a.txt")).contains("unable to read"));
        resultOf(GitChanges::inspect({.folder = repository.path(), .review = true}));
        QVERIFY(!QFile::exists(home.path("mark")));

        repository.sh("git diff 2>&1 || true");
        QVERIFY(QFile::exists(home.path("mark")));
    }

    void letsAFilterWorkWithItsRepositoryAlone()
    {
        const GitHome home;
        const TestRepository repository, worktree;
        repository.begin();
        repository.sh(
            "echo 'a.txt filter=shout' > .gitattributes; git add .; git commit -qm Attributes; git worktree add -q " +
            worktree.path("tree"));
        repository.sh(R"(git config filter.shout.required true; git config filter.shout.clean "
            cp ~/.gitconfig \$(git rev-parse --git-common-dir)/kept; git config a.b c; echo x >> ~/.gitconfig
            tee /dev/shm/text | tr a-z A-Z")");
        for (const QString &folder : {repository.path(), worktree.path("tree")}) {
            const GitRepository git(folder);
            repository.sh("rm -f .git/kept; echo two > " + folder + "/a.txt");
            QVERIFY(resultOf(git.diff("a.txt", false)).endsWith("+TWO\n"));
            resultOf(git.stage({"a.txt"}));
            QVERIFY(resultOf(git.diff("a.txt", true)).endsWith("+TWO\n"));
            QCOMPARE(repository.read(".git/kept"), home.read(".gitconfig"));
            QCOMPARE(repository.sh("git config a.b || echo unset"), "unset");
            QVERIFY(!home.read(".gitconfig").endsWith("x\n"));
        }
    }
};

QTEST_GUILESS_MAIN(HostileRepositoryTest)
#include "HostileRepositoryTest.moc"
