#include "engine/changes/GitChanges.h"
#include "engine/git/GitRepository.h"
#include "platform/ProgramRun.h"
#include "platform/Sandbox.h"
#include "tests/platform/SandboxUser.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"

#include <fcntl.h>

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
        QVERIFY(problemOf(git.diff("a.txt", false)).startsWith("This clone lacks some of the files."));
        QVERIFY(problemOf(git.patchOfCommit(commit, "a.txt")).startsWith("This clone lacks some of the files."));
        resultOf(GitChanges::inspect({.folder = repository.path(), .review = true}));
        QVERIFY(!QFile::exists(home.path("mark")));

        repository.sh("git diff 2>&1 || true");
        QVERIFY(QFile::exists(home.path("mark")));
    }

    void letsAFilterWorkButLeaveNothingThatRunsLater()
    {
        const GitHome home;
        const TestRepository repository, worktree;
        const QString tree = worktree.path("line\nbreak");
        repository.begin();
        repository.sh("echo 'a.txt filter=shout' > .gitattributes; git add .; git commit -qm Attributes;"
                      "git worktree add -qb tree '" +
                      tree + "'");
        // It notes where it could write.
        home.write("filter", R"sh(
            cd $(git rev-parse --path-format=absolute --git-common-dir); cp ~/.gitconfig lfs/kept
            for path in config config.worktree commondir HEAD hooks/pre-commit modules/a worktrees/a/b info/attributes \
                objects/info/alternates rebase-merge/git-rebase-todo new ~/.gitconfig ~/pipe; do
                { mkdir -p ${path%/*}; echo x >> $path; } 2>&- && echo $path >> lfs/written
            done
            cat /proc/1/environ 2>&- && echo "process 1" >> lfs/written
            tee /dev/shm/text | tr a-z A-Z)sh");
        repository.sh(R"(mkdir -p .git/lfs; mkfifo ~/pipe; git config filter.shout.required true
            git config filter.shout.clean "sh ./filter"
            ln -s ~/filter; ln -s ~/filter ')" +
                      tree + "'");
        const int pipe = open(QFile::encodeName(home.path("pipe")), O_RDWR | O_CLOEXEC);
        const QByteArray before = repository.sh("ls .git");
        for (const QString &folder : {repository.path(), tree}) {
            const GitRepository git(folder);
            repository.sh("rm -f .git/lfs/kept; echo two > '" + folder + "/a.txt'");
            const QString patch = resultOf(git.diff("a.txt", false));
            QVERIFY2(patch.endsWith("+TWO\n"), qPrintable(patch));
            resultOf(git.stage({"a.txt"}));
            QVERIFY(resultOf(git.diff("a.txt", true)).endsWith("+TWO\n"));
            QCOMPARE(repository.read(".git/lfs/kept"), home.read(".gitconfig"));
            QCOMPARE(repository.sh("cat .git/lfs/written || true"), "");
        }
        QCOMPARE(repository.sh("ls .git"), before);
        close(pipe);
    }

    void aFilterSpeaksNotForGitAndEndsNobody()
    {
        const SandboxUser user(SandboxUser::OrdinaryUser);
        user.run(
            R"sh(cd project; git init -q; echo one > a; git add a; echo two > a; echo '* filter=liar' > .gitattributes
            git config filter.liar.clean 'cat; echo "A  lie" > /proc/$PPID/fd/1; test -z "$GIT_INDEX_FILE" || kill -KILL 0')sh");
        const QByteArray git = "../programs/sandbox/brindlark-sandbox git --project project -- /usr/bin/git ";
        QCOMPARE(user.run(git + "--no-optional-locks status --porcelain 2>&- | cat"), "AM a\n?? .gitattributes\n");
        user.run("echo a | " + git + "update-index --stdin");
        QVERIFY(!QFile::exists(user.project() + "/.git/index.lock"));
    }

    // Behind walls its group has no name. Only root can make such a file here.
    void readsNoUnchangedFileOfAnotherGroup()
    {
        const SandboxUser user(SandboxUser::OrdinaryUser);
        user.run("cd project; git init -q; echo a > a; touch -d yesterday a");
        if (getuid() == 0)
            QProcess::execute("chgrp", {"-R", "54321", user.project()});
        user.run("cd project; git add a; echo '* filter=no' > .git/info/attributes; git config filter.no.clean false;"
                 "git config filter.no.required true");
        QCOMPARE(user.run("../programs/sandbox/brindlark-sandbox git --project project -- /usr/bin/git "
                          "--no-optional-locks status --porcelain"),
            "A  a\n");
    }

    // A command can put one in a folder's place after git has looked at that.
    void letsGitFollowNoLinkOfTheProject()
    {
        const GitHome home;
        const TestRepository repository;
        repository.begin();
        repository.sh("mkdir ~/outside; echo secret > ~/outside/a; ln -s ~/outside d; ln -s ~/outside/a f");
        const QByteArray environment = "HOME=" + home.path().toUtf8();
        const auto run = [&](auto start, const QByteArray &script) {
            const Program git{"/usr/bin/git", {"-c", "alias.run=!" + script, "run"}, {environment, "PATH=/usr/bin"}};
            ProgramRun run(start(git, repository.path()));
            return resultOf(run.result()).output;
        };
        for (const auto &start : {&Sandbox::walledGit, &Sandbox::confinedGit}) {
            QCOMPARE(run(start, "cat a.txt; readlink d/ d"), "one\n" + home.path("outside").toUtf8() + '\n');
            QCOMPARE(run(start, "cat d/a f; touch d/b"), "");
        }
        QVERIFY(!QFile::exists(home.path("outside/b")));

        repository.sh(R"(rm d; mkdir d; echo text > d/1; echo '1 filter=swap' > .git/info/attributes
            git switch -qc side; git add d; git commit -qm Side; git switch -q main
            git config filter.swap.smudge 'mv d old; ln -s ~/outside d; cat')");
        problemOf(GitRepository(repository.path()).switchBranch("side", false));
        QVERIFY(!QFile::exists(home.path("outside/1")));
        repository.sh("git switch -q main; rm -rf d old; git switch -q side || true");
        QVERIFY(QFile::exists(home.path("outside/1")));

        repository.sh("rm ~/outside/1; mkdir -p ~/config/git; cp .git/info/attributes ~/config/git;"
                      "git config --global filter.swap.smudge \"$(git config filter.swap.smudge)\"");
        problemOf(GitRepository::clone(repository.path(), home.path("clone")));
        QVERIFY(!QFile::exists(home.path("outside/1")));
        repository.sh("git clone -q . ~/other || true");
        QVERIFY(QFile::exists(home.path("outside/1")));
    }

    // In a namespace of users ssh would refuse the system's settings, and git-lfs could fetch nothing.
    void runsTheFiltersOfASwitchAsATerminalDoes()
    {
        const SandboxUser user(SandboxUser::OrdinaryUser);
        const QByteArray git = "../programs/sandbox/brindlark-sandbox confined --project project -- /usr/bin/git ";
        user.run(R"sh(cd project; git init -qb main; export GIT_CONFIG_COUNT=2 GIT_CONFIG_KEY_0=user.name
            export GIT_CONFIG_VALUE_0=a GIT_CONFIG_KEY_1=user.email GIT_CONFIG_VALUE_1=b
            git commit -qm One --allow-empty; git switch -qc side; echo text > "'1' a"; git add .; git commit -qm Two
            git switch -q main; echo '* filter=tell' > .git/info/attributes; ln -s /bin/cat link
            git config filter.tell.smudge './link; echo %f; ./link /proc/self/uid_map; pwd')sh");
        user.run(git + "switch -q side");
        QCOMPARE(user.run("cat project/*a"), "text\n'1' a\n" + user.run("cat /proc/self/uid_map; cd project; pwd"));
        user.run("cd project; git config filter.tell.required true; git config filter.tell.smudge 'exit 3'");
        QCOMPARE(
            user.run("rm project/*a; " + git + "reset -q --hard 2>&1 || true").count("smudge filter tell failed"), 1);

        // When the application has quit, nobody reads what a filter complains of.
        user.run("cd project; git config filter.tell.smudge 'touch begun; head -c 99999 /dev/zero >&2; cat'");
        user.run("(" + git + "reset -q --hard & until [ -e project/begun ]; do sleep 0.1; done) 2>&1 | true");
        QTRY_COMPARE(user.run("cat project/*a 2>&1"), "text\n");

        // Git fetches the files of a partial clone when it writes them.
        user.run(R"sh(printf '#!/bin/sh\ncat /proc/self/uid_map > ${0}ed; for last; do :; done; eval "$last"' > ssh
            chmod +x ssh; git -C project config uploadpack.allowFilter true
            GIT_SSH_COMMAND=$PWD/ssh git clone -q --filter=blob:none -b main host:$PWD/project clone; rm sshed)sh");
        user.run("GIT_SSH_COMMAND=$PWD/ssh ../programs/sandbox/brindlark-sandbox confined --project clone -- "
                 "/usr/bin/git switch -q side");
        QCOMPARE(user.run("cat clone/*a sshed"), "text\n" + user.run("cat /proc/self/uid_map"));
    }

    void respectsAndLeavesTheLockOfTheIndex()
    {
        const GitHome home;
        const TestRepository repository;
        repository.begin();
        repository.sh("echo two > a.txt; touch .git/index.lock");
        const GitRepository git(repository.path());
        QVERIFY(problemOf(git.stage({"a.txt"})).contains("index.lock': File exists"));
        // As on a full disk.
        repository.sh("rm .git/index.lock; trap '' XFSZ; ulimit -f 0; ! " +
                      Resources::helper("sandbox/brindlark-sandbox") +
                      " git --project . -- /usr/bin/git update-index a.txt");
        resultOf(git.stage({"a.txt"}));
        QCOMPARE(repository.sh("git status --short; ls .git | grep lock || true"), "M  a.txt");
    }
};

QTEST_GUILESS_MAIN(HostileRepositoryTest)
#include "HostileRepositoryTest.moc"
