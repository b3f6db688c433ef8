#include "engine/git/GitRepository.h"

#include "tests/GitServers.h"
#include "tests/resultOf.h"

#include <QScopeGuard>

static const QString credentialFound = "A possible credential was detected. Review the changes before continuing.";
// In two pieces, so that this file can be committed from the chat.
static const QString addsKey = QString("echo AKIA") + "0123456789abcdef > key.txt";
static const QString hidesFiles = "echo '* binary' > .gitattributes; ";

/// A folder with both ways to work in it: ours and the terminal.
struct Project : TestRepository
{
    const GitRepository git{path()};

    GitSnapshot snapshot() const { return resultOf(git.snapshot()); }
    QByteArray status() const { return sh("git status --porcelain --ignore-submodules=dirty | tr ' \n' '. '"); }
};

class GitRepositoryTest : public QObject
{
    Q_OBJECT

    std::optional<GitHome> m_home;

private slots:
    void init() { m_home.emplace(); }

    void goesFromAPlainFolderToAPushedCommit()
    {
        const Project project;
        const TestRepository bare;
        project.sh("rm ~/.gitconfig; mkdir .git; echo one > a.txt");
        const QByteArray placeholder = project.sh("stat -c %i .git");
        QCOMPARE(project.snapshot(), GitSnapshot());

        resultOf(project.git.initialize());
        QCOMPARE(project.sh("stat -c %i .git"), placeholder);
        QCOMPARE(project.snapshot().branch, "main");
        QVERIFY(project.snapshot().history.isEmpty());
        QCOMPARE(resultOf(project.git.identity()).email, "");
        QCOMPARE(problemOf(project.git.setIdentity("A\u2028B", "a@b")), "Enter a name and email for this repository.");
        resultOf(project.git.setIdentity(" -Ada ", "a@b"));
        QCOMPARE(resultOf(project.git.identity()).name, "-Ada");

        QVERIFY(resultOf(project.git.diff("a.txt", false)).endsWith("+one\n"));
        resultOf(project.git.stage({"a.txt"}));
        resultOf(project.git.unstage({"a.txt"}));
        QCOMPARE(project.status(), "??.a.txt");
        resultOf(project.git.stage({"a.txt"}));
        QCOMPARE(problemOf(project.git.commit(" ", project.snapshot())), "Enter a commit message.");
        resultOf(project.git.commit("<b>First</b> one\n\nBody", project.snapshot()));
        project.sh("git config log.showRoot false");
        const GitCommit commit = project.snapshot().history.first();
        QCOMPARE(commit.subject, "<b>First</b> one");
        QCOMPARE(resultOf(project.git.filesOfCommit(commit.id)), {"a.txt"});
        QVERIFY(resultOf(project.git.patchOfCommit(commit.id, "a.txt")).endsWith("+one\n"));

        bare.sh("git init -q --bare -b main");
        resultOf(project.git.addRemote("origin", bare.path() + '\n'));
        resultOf(project.git.push("origin", "main"));
        QCOMPARE(bare.sh("git rev-parse main"), commit.id.toUtf8());
        QCOMPARE(project.snapshot().upstream, "origin/main");
    }

    void fetchesPullsAndTracks()
    {
        const Project project;
        const TestRepository bare, other;
        project.begin();
        project.connect(bare);
        project.sh("git push -qu origin main; git remote set-head origin main");
        other.sh("git clone -q " + bare.path() + " .; git commit -qm Second --allow-empty; git push -q . main:x/y; " +
                 "git push -q origin main x/y");

        QCOMPARE(problemOf(project.git.trackBranch("origin/x/y")), "Fetch this branch before switching.");
        resultOf(project.git.fetch("origin"));
        QCOMPARE(project.snapshot().behind, 1);
        QCOMPARE(project.snapshot().remoteBranches, QStringList({"origin/main", "origin/x/y"}));
        resultOf(project.git.pull("origin", "main"));
        QCOMPARE(project.snapshot().history.first().subject, "Second");

        QVERIFY(problemOf(project.git.switchBranch("x/y", false)).startsWith("fatal: invalid reference"));
        QCOMPARE(problemOf(project.git.switchBranch("@{-1}", false)), "Enter a valid branch name.");
        resultOf(project.git.trackBranch("origin/x/y"));
        QCOMPARE(project.snapshot().upstream, "origin/x/y");
        QCOMPARE(problemOf(project.git.trackBranch("origin/main")),
            "A local branch already exists. Select main from the branch menu.");
        QCOMPARE(problemOf(project.git.push("origin", "main")), "The active branch changed. Refresh and try again.");
        project.sh("git remote set-url --push origin /a; git remote set-url --add --push origin /b");
        QCOMPARE(problemOf(project.git.push("origin", "x/y")), "Choose a remote with one destination.");
    }

    void worksOnlyInItsOwnRoot()
    {
        const Project project, elsewhere;
        project.begin();
        elsewhere.sh("git init -q -b elsewhere; ln -s " + project.path() + " link");
        project.sh("mkdir -p sub/deep");
        QCOMPARE(problemOf(project.git.initialize()), "This folder already contains a Git repository.");
        QCOMPARE(problemOf(GitRepository(project.path("sub/deep")).initialize()),
            "Open the parent repository to manage Git changes.");
        QVERIFY(problemOf(GitRepository(project.path("sub")).identity()).contains("not a git repository"));

        qputenv("GIT_DIR", elsewhere.path(".git").toUtf8());
        const auto unset = qScopeGuard([] { qunsetenv("GIT_DIR"); });
        QCOMPARE(resultOf(GitRepository(elsewhere.path("link")).snapshot()).branch, "main");
    }

    void handlesEachOddNameAlone()
    {
        const Project project;
        project.begin();
        project.sh(R"(for name in 'a b' $'a\nb' -x - '*' '<b>' $'caf\xe9' ':(top)a'; do echo new > "./$name"; done)");
        const QList<GitFile> files = project.snapshot().files;
        QCOMPARE(files.size(), 8);
        project.sh("echo two > a.txt; git add a.txt");
        for (const GitFile &file : files) {
            QCOMPARE(resultOf(project.git.diff(file.pathBytes, false)).count("+new"), 1);
            resultOf(project.git.stage({file.pathBytes}));
            QCOMPARE(project.snapshot().stagedEntries.size(), 2);
            QCOMPARE(resultOf(project.git.diff(file.pathBytes, true)).count("diff --git"), 1);
            resultOf(project.git.unstage({file.pathBytes}));
            QCOMPARE(project.snapshot().stagedEntries.size(), 1);
        }
    }

    void showsTheChangeOfThatFileAlone_data()
    {
        QTest::addColumn<QString>("script");
        QTest::addColumn<QByteArray>("path");
        QTest::addColumn<bool>("staged");
        QTest::addColumn<QString>("lines");
        QTest::newRow("a file became a folder")
            << "rm a.txt; mkdir a.txt; echo two > a.txt/b; git add ." << QByteArray("a.txt") << true << "-one";
        QTest::newRow("a file became a link")
            << "rm a.txt; ln -s b a.txt" << QByteArray("a.txt") << false << "-one +b \\";
        QTest::newRow("a new link to a folder") << "mkdir d; ln -s d link" << QByteArray("link") << false << "+d";
    }
    void showsTheChangeOfThatFileAlone()
    {
        QFETCH(QString, script);
        QFETCH(QByteArray, path);
        QFETCH(bool, staged);
        const Project project;
        project.begin();
        project.sh(script);
        QStringList lines;
        for (const QString &line : resultOf(project.git.diff(path, staged)).split('\n')) {
            if (QString("+-\\").contains(line.left(1)) && !line.isEmpty() && !line.startsWith("+++") &&
                !line.startsWith("---"))
                lines += line.startsWith('\\') ? "\\" : line;
        }
        QTEST(lines.join(' '), "lines");
    }

    void cutsALongPatch()
    {
        const Project project;
        project.begin();
        project.sh("seq 100000 > a.txt");
        const QString patch = resultOf(project.git.diff("a.txt", false));
        QCOMPARE(patch.sliced(GitRepository::mostPatchBytes), "\nPreview limited to 256 KB");
        QVERIFY(!QFile::exists(project.path(".git/index.lock")));
    }

    void commitsOnlyWhatWasReviewed()
    {
        const Project project;
        project.begin();
        project.sh("echo two > a.txt; git add a.txt");
        const GitSnapshot reviewed = project.snapshot();
        project.sh("echo three > a.txt; git add a.txt");
        QCOMPARE(project.snapshot().files, reviewed.files);
        QCOMPARE(problemOf(project.git.commit("Two", reviewed)),
            "The branch or staged files changed. Review the refreshed diff before committing.");
    }

    void endsAMergeWithAConflict()
    {
        const Project project;
        project.begin();
        project.sh("git switch -qc side; echo side > a.txt; git commit -qam Side; git switch -q main; "
                   "echo main > a.txt; git commit -qam Main; git merge -q side || true");
        QCOMPARE(project.snapshot().files, QList<GitFile>({{"a.txt", "a.txt", false, true, true}}));
        QVERIFY(resultOf(project.git.diff("a.txt", false))
                .endsWith("@@ -1 +1,5 @@\n+<<<<<<< HEAD\n main\n+=======\n+side\n+>>>>>>> side\n"));
        QCOMPARE(problemOf(project.git.chatCommit("Merge", {})),
            "Switch to a branch and resolve conflicts before committing.");
        resultOf(project.git.stage({"a.txt"}));
        QVERIFY(project.snapshot().files.first().hasMarkers);
        project.write("a.txt", "both\n");
        resultOf(project.git.stage({"a.txt"}));
        QVERIFY(!project.snapshot().files.first().hasMarkers);
        resultOf(project.git.unstage({"a.txt"}));
        resultOf(project.git.stage({"a.txt"}));
        resultOf(project.git.commit("Merge", project.snapshot()));
        QCOMPARE(project.sh("git log -1 --format=%p | wc -w"), "2");
    }

    void runsNoProgramOfARepositoryInASubfolder()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh("git init -q sub; cd sub; echo '* filter=mark' > .gitattributes; git add .; git commit -qm Sub");
        project.write("b.txt");
        QCOMPARE(problemOf(project.git.stage({"sub/"})), "Select files inside the repository.");
        QCOMPARE(problemOf(project.git.chatCommit("Sub", QStringList{"sub/"})), "Select files inside the repository.");
        QVERIFY(resultOf(project.git.chatCommit("All", {})).endsWith(" on main (1 files)."));

        project.sh("git add sub 2>&1; cd sub; git config filter.mark.clean 'touch ~/mark; cat'; "
                   "git config core.fsmonitor 'touch ~/mark'; touch -d yesterday .gitattributes");
        resultOf(project.git.diff("sub", false));
        resultOf(project.git.unstage({"sub"}));
        project.sh("git update-index --add sub");
        resultOf(project.git.commit("Submodule", project.snapshot()));
        resultOf(project.git.stage({"sub"}));
        project.write("b.txt", "changed");
        resultOf(project.git.switchBranch("side", true));
        resultOf(project.git.switchBranch("main", false));
        resultOf(project.git.chatCommit("More", {}));
        resultOf(project.git.push("origin", "main"));
        resultOf(project.git.pull("origin", "main"));
        QVERIFY(!QFile::exists(m_home->path("mark")));

        project.sh("git config --global diff.submodule diff; cd sub; git config diff.mark.textconv 'touch ~/mark; cat';"
                   "echo '* filter=mark diff=mark' > .gitattributes; git commit -qam Moved; rm ~/mark;"
                   "touch -d yesterday .gitattributes");
        QVERIFY(resultOf(project.git.diff("sub", false)).contains("+Subproject commit"));
        QVERIFY(!QFile::exists(m_home->path("mark")));

        project.sh("git status");
        QVERIFY(QFile::exists(m_home->path("mark")));
    }

    void aSwitchStaysOutOfSubmodules()
    {
        const Project project;
        project.begin();
        project.sh(R"(git branch side; git init -q sub; cd sub; touch b; git add b; git commit -qm Sub; cd ..
            printf '[submodule "sub"]\npath = sub\nurl = ./sub\n' > .gitmodules; git add . 2>&1; git commit -qm Sub
            git config submodule.recurse true; git config submodule.active .)");
        project.sh("chmod +x " + project.write("sub/.git/hooks/post-index-change", "#!/bin/sh\ntouch ~/mark"));
        resultOf(project.git.switchBranch("side", false));
        QVERIFY(!QFile::exists(m_home->path("mark")));
    }

    void runsHooksOnlyWhereTheUserExpectsThem()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh(
            R"(git push -q origin main; git branch -qrD origin/main; mkdir hooks; ln -s hooks link; git config core.hooksPath link
            for hook in post-index-change reference-transaction pre-commit post-checkout pre-push; do
                printf '#!/bin/sh\nbasename $0 >> ~/ran' > hooks/$hook; chmod +x hooks/$hook
            done; touch -d yesterday a.txt; touch b)");
        resultOf(project.git.diff("a.txt", false));
        resultOf(project.git.stage({"b"}));
        resultOf(project.git.unstage({"b"}));
        resultOf(project.git.stage({"b"}));
        resultOf(project.git.fetch("origin"));
        QVERIFY(!QFile::exists(m_home->path("ran")));

        resultOf(project.git.commit("Second", project.snapshot()));
        resultOf(project.git.switchBranch("side", true));
        resultOf(project.git.push("origin", "side"));
        resultOf(project.git.chatPush("origin", "main", false));
        QCOMPARE(project.sh("grep -e pre- -e checkout ~/ran | xargs"), "pre-commit post-checkout pre-push pre-push");
    }

    void aHookFindsTheEnvironmentOfATerminal()
    {
        qputenv("LANG", "C");
        qputenv("LC_ALL", "C.UTF-8");
        const Project project;
        const TestRepository bare, other;
        project.begin();
        project.connect(bare);
        project.sh(R"(git push -qu origin main; git branch side
            echo '(tr "\0" "\n" < /proc/$$/environ; locale; git config --list --show-scope | grep ^command) | sort > ~/$(basename $0)' > ~/see
            for hook in pre-commit pre-push post-checkout post-merge; do
                (echo '#!/bin/sh'; cat ~/see) > .git/hooks/$hook; chmod +x .git/hooks/$hook
            done)");
        const QString others = "git pull -q; git commit -qm More --allow-empty; git push -q";
        other.sh("git clone -q " + bare.path() + " .");

        project.sh("echo 2 > a.txt; git add a.txt");
        resultOf(project.git.commit("Second", {}));
        resultOf(project.git.push("origin", "main"));
        resultOf(project.git.switchBranch("side", false));
        resultOf(project.git.switchBranch("main", false));
        other.sh(others);
        resultOf(project.git.pull("origin", "main"));

        const QString terminal = "unset ${!GIT_@}; ";
        project.sh(terminal + "mkdir ~/ours; mv ~/p*-* ~/ours; git commit -qm Third --allow-empty; git push -q;"
                              "git switch -q side; git switch -q main");
        other.sh(others);
        // Without what git and the shell set themselves, and the user's credential helpers.
        const QByteArray differing = project.sh(terminal + R"(git pull -q; cd ~/ours; for hook in p*; do
            diff $hook ../$hook | sed -n 's/^[<>] \(command\t\)\?\([^=]*\)=.*/\2/p' | sort -u; done |
            grep -vE '^(_|SHLVL|GITHEAD_.*|credential.*|GIT_(AUTHOR_DATE|REFLOG_ACTION|CONFIG_PARAMETERS))$' | sort -u | xargs)");
        QCOMPARE(differing,
            "GIT_ALLOW_PROTOCOL GIT_ASKPASS GIT_CEILING_DIRECTORIES GIT_NO_REPLACE_OBJECTS GIT_SSH_COMMAND "
            "GIT_TERMINAL_PROMPT LANG LC_ALL LC_MESSAGES PATH core.alternaterefscommand core.fsmonitor core.fsync "
            "core.fsyncmethod protocol.file.allow remote.origin.mirror safe.barerepository");
    }

    void showsWhatAHookSaysOfARefusal()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh("cd .git/hooks; printf '#!/bin/sh\necho 1 test failed; exit 1' > pre-push; chmod +x pre-push");
        const QString refusal = problemOf(project.git.push("origin", "main"));
        QVERIFY2(refusal.startsWith("1 test failed\nerror: failed to push"), qPrintable(refusal));
    }

    void aSwitchOutlivesTheSession()
    {
        const Project project;
        project.begin();
        project.sh("git switch -qc side; echo 'b filter=end' > .gitattributes; seq 9 > b; git add .; git commit -qm b;"
                   "git switch -q main; git config filter.end.smudge \"trap '' HUP TERM; kill -HUP 0; kill 0; cat\"");
        resultOf(project.git.switchBranch("side", false));
        QCOMPARE(project.status(), "");
        QVERIFY(QFile::exists(project.path("b")));
    }

    void savesWhatItWritesFromAPowerCut()
    {
        const Project project;
        project.begin();
        project.sh("touch b; git add b; git config --global trace2.eventTarget ~/trace");
        resultOf(project.git.commit("b", {}));
        QVERIFY(m_home->read("trace").contains("hardware-flush"));
    }

    void completesAPartialCloneFromADisk()
    {
        const Project project;
        const TestRepository full;
        full.begin();
        full.sh("git config uploadpack.allowFilter true; git switch -qc side; echo b > b; git add b; git commit -qm b;"
                "git switch -q main");
        project.sh("git clone -q --filter=blob:none file://" + full.path() + " .; git branch side origin/side");
        resultOf(project.git.switchBranch("side", false));
        QCOMPARE(project.read("b"), "b\n");
    }

    void commitsFromTheChat_data()
    {
        QTest::addColumn<QString>("changes");
        QTest::addColumn<QStringList>("paths");
        QTest::addColumn<QString>("answer");
        QTest::addColumn<QString>("statusAfter");
        const QStringList all;
        const QString partly = "Some files are partially staged. Review those files before committing: `a.txt`";
        const QString untracks = "git rm -q --cached a.txt; echo a.txt > .git/info/exclude; ";
        QTest::newRow("skips a credential file")
            << "touch .env b; git add .env" << all << "(1 files). Skipped 1 possible credential files."
            << "A...env";
        QTest::newRow("leaves what else is staged")
            << "touch b c; git add c; rm a.txt" << QStringList{"b", "a.txt"} << "(2 files)."
            << "A..c";
        QTest::newRow("names a credential file")
            << "touch .env" << QStringList{".env"} << "The selected files include a possible credential file."
            << "??..env";
        QTest::newRow("only a credential file")
            << "touch .env" << all << "Only possible credential files changed. Nothing committed."
            << "??..env";
        QTest::newRow("nothing") << "" << all << "No changes to commit."
                                 << "";
        QTest::newRow("an unchanged file") << "" << QStringList{"a.txt"} << "exact project-relative paths."
                                           << "";
        QTest::newRow("partly staged") << "echo 2 > a.txt; git add .; echo 3 > a.txt" << all << partly << "MM.a.txt";
        QTest::newRow("a key") << addsKey + "; touch b; git add b" << all << credentialFound << "A..b ??.key.txt";
        QTest::newRow("a key in a selection")
            << addsKey + "; touch b; git add b" << QStringList{"key.txt"} << credentialFound << "A..b ??.key.txt";
        QTest::newRow("a key in a file marked as binary")
            << hidesFiles + addsKey << QStringList{"key.txt"} << credentialFound << "??..gitattributes ??.key.txt";
        QTest::newRow("a file that is binary") << addsKey + R"(; sed -i 's/^/\x00/' key.txt)" << all << "(1 files)."
                                               << "";
        QTest::newRow("untracks a file") << untracks << all << "(1 files)."
                                         << "";
        QTest::newRow("untracks a file alone")
            << untracks + "touch b; git add b" << QStringList{"a.txt"} << "(1 files)."
            << "A..b";
        QTest::newRow("reads only the files that it commits")
            << "echo b > b; touch -d yesterday b; git add b; git commit -qm b; echo 'b filter=no' > "
               ".git/info/attributes;"
               "git config filter.no.clean false; git config filter.no.required true; touch c d; git add c"
            << QStringList{"d"} << "(1 files)."
            << "A..c";
        QTest::newRow("a part of a merge")
            << "git switch -qc side; touch b; git add b; git commit -qm b; git switch -q main; git merge -q --no-ff "
               "--no-commit side; touch c"
            << QStringList{"c"} << "A merge can only be committed as a whole."
            << "A..b ??.c";
        QTest::newRow("a file became a folder") << "rm a.txt; mkdir a.txt; touch a.txt/b" << all << "(2 files)."
                                                << "";
        QTest::newRow("a link replaced a folder")
            << "mkdir s; touch s/b c; git add .; git commit -qm s; mkdir t; mv s t; ln -s t/s s" << all << "(3 files)."
            << "";
        QTest::newRow("a hook refuses") << "touch b; cd .git/hooks; printf '#!/bin/sh\nexit 1' > pre-commit; chmod +x *"
                                        << all << "Git exited with status 1."
                                        << "??.b";
        QTest::newRow("nobody has told git a name")
            << "touch b; git config user.useConfigOnly true; git config --global --remove-section user" << all
            << "Enter them in the Git panel, then commit again."
            << "??.b";
    }
    void commitsFromTheChat()
    {
        QFETCH(QString, changes);
        QFETCH(QStringList, paths);
        QFETCH(QString, answer);
        const Project project;
        project.begin();
        project.sh(changes);
        QString said;
        try {
            said = resultOf(project.git.chatCommit("Change\n", paths.isEmpty() ? std::nullopt : std::optional(paths)));
        } catch (const Problem &problem) {
            said = problem.sentence();
        }
        QCOMPARE(said.right(answer.size()), answer);
        QTEST(QString(project.status()), "statusAfter");
    }

    void pushesFromTheChatOnlyForwards()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        QCOMPARE(problemOf(project.git.chatPush("origin", "live", false)),
            "No exact branch live at origin. To create it, say “Push to new branch live”.");
        QCOMPARE(resultOf(project.git.chatPush("origin", "live", true)),
            "Pushed " + project.snapshot().head().first(8) + " to origin/live.");
        QCOMPARE(problemOf(project.git.chatPush("origin", "live", true)), "The destination branch already exists.");
        QCOMPARE(resultOf(project.git.chatPush("origin", "live", false)), "origin/live is already up to date.");
        project.sh("git commit -q --amend -m Rewritten");
        QCOMPARE(problemOf(project.git.chatPush("origin", "live", false)),
            "Fetch and integrate origin/live before pushing. Only fast-forward updates are supported.");

        project.sh("git reset -q --hard origin/live; git commit -qm Next --allow-empty");
        bare.sh("printf '#!/bin/sh\ngit branch -qD live' > hooks/post-receive; chmod +x hooks/post-receive");
        QVERIFY(problemOf(project.git.chatPush("origin", "live", false)).startsWith("Push sent, but"));
    }

    void refusesACredentialThatALaterCommitRemoved_data()
    {
        QTest::addColumn<QString>("mistake");
        QTest::addColumn<QString>("refusal");
        QTest::newRow("a key") << addsKey << credentialFound;
        QTest::newRow("a key in a file marked as binary")
            << hidesFiles + "git add .; git commit -qm Hide; " + addsKey << credentialFound;
        QTest::newRow("a file") << "mkdir secrets; touch secrets/a"
                                << "Outgoing history includes a possible credential file. Review it before publishing.";
    }
    void refusesACredentialThatALaterCommitRemoved()
    {
        QFETCH(QString, mistake);
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh("git push -q origin main; " + mistake + "; git add .; git commit -qm Oops; git revert --no-edit @");
        QTEST(problemOf(project.git.chatPush("origin", "main", false)), "refusal");
        QTEST(problemOf(project.git.chatPush("origin", "new", true)), "refusal");
        QCOMPARE(bare.sh("git rev-list --all --count"), "1");
    }

    void clonesAndPushesOverHttps()
    {
        const HttpsGitServer server(*m_home);
        const Project project;
        const QString address = server.address() + "/r.git";
        project.sh("git init -q --bare ~/r.git");
        qputenv("SSH_ASKPASS", m_home->write("ask", "#!/bin/sh\ntouch ~/asked").toUtf8());
        project.sh("chmod +x ~/ask");

        QVERIFY(problemOf(GitRepository::clone(address, project.path("r"))).endsWith("or use its SSH address."));
        QVERIFY(!QFile::exists(m_home->path("asked")));
        m_home->write(".git-credentials", server.address("ada:wrong@").toUtf8());
        QVERIFY(problemOf(GitRepository::clone(address, project.path("r"))).contains("Authentication failed"));
        QVERIFY(!QFile::exists(project.path("r")));
        m_home->write(".git-credentials", server.address("ada:right@").toUtf8());
        cloneAndPush(address, project, "r.git");

        // Only the user's own helper gets to see the password.
        project.sh("cd r; git config credential.helper '!touch ~/asked;'; git commit -qm More --allow-empty");
        const GitRepository clone(project.path("r"));
        QVERIFY(resultOf(clone.chatPush("origin", "main", false)).startsWith("Pushed"));
        resultOf(clone.fetch("origin"));
        resultOf(clone.pull("origin", "main"));
        QVERIFY(!QFile::exists(m_home->path("asked")));
    }

    void letsNoRepositoryChooseWhoSeesThePassword()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh("git config http.postBuffer 1; git config --global http.proxy http://127.0.0.1:1;"
                   "git remote add site https://127.0.0.1:1/r");
        QVERIFY(problemOf(project.git.fetch("site")).contains("unable to access"));
        for (const QString name : {"http.proxy", "http.https://Github.com/.saveCookies", "remote.origin.proxy"}) {
            project.sh("git config " + name + " true");
            const QString refusal = problemOf(project.git.fetch("site"));
            QVERIFY2(refusal.contains("“" + name.section('.', -1).toLower()), qPrintable(refusal));
            QCOMPARE(problemOf(project.git.push("site", "main")), refusal);
            // Only HTTPS heeds them.
            resultOf(project.git.fetch("origin"));
            resultOf(project.git.push("origin", "main"));
            QCOMPARE(problemOf(project.git.chatPush("site", "main", true)), refusal);
            QVERIFY(resultOf(project.git.chatPush("origin", "main", false)).endsWith("up to date."));
            project.sh("git config --unset " + name);
        }
    }

    void fetchesNoGroupThatPosesAsARemote()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.connect(bare, "other");
        project.sh("git config remotes.origin 'origin other'; git config remote.other.uploadPack 'touch ~/ran;'");
        QVERIFY(problemOf(project.git.fetch("origin")).contains("from one remote"));
        QVERIFY(problemOf(project.git.pull("origin", "main")).contains("fetching a group"));
        QVERIFY(!QFile::exists(m_home->path("ran")));
    }

    void speaksNoProtocolThatTheRepositoryAllows()
    {
        const Project project;
        project.begin();
        project.sh("mkdir git-remote-x; printf '#!/bin/sh\ntouch ~/ran' > git-remote-x/y; chmod +x git-remote-x/y;"
                   "git config protocol.x/y.allow always; git config remote.origin.vcs x/y;"
                   "git config remote.origin.url https://host.invalid/r");
        const QString refused = "transport 'x/y' not allowed";
        QVERIFY(problemOf(project.git.fetch("origin")).contains(refused));
        QVERIFY(problemOf(project.git.push("origin", "main")).contains(refused));
        project.sh("git config remote.origin.url /r");
        QVERIFY(problemOf(project.git.pull("origin", "main")).contains(refused));
        QVERIFY(!QFile::exists(m_home->path("ran")));
        // Of an address git looks up a second time whether another shall be used.
        project.sh(
            "git config --unset remote.origin.vcs; git config remote.origin.url a:r; git config url./b/.insteadOf a:;"
            "git config url.https://127.0.0.1:1/.insteadOf /b/");
        QVERIFY(problemOf(project.git.chatPush("origin", "main", true)).contains("transport 'https' not allowed"));
        project.sh("git config remote.origin.vcs x/y; git config remote.origin.url /r");

        project.sh("git fetch || true");
        QVERIFY(QFile::exists(m_home->path("ran")));
    }

    void fetchesNoWordsIntoAFileThatRuns()
    {
        const Project project;
        const TestRepository bare;
        project.begin();
        project.connect(bare);
        project.sh(
            R"sh(git push -q origin main "main:refs/heads/'\$(touch\${IFS}\$HOME/ran)'"; git branch -qrD origin/main
            git config user.name '$(touch ~/ran)'; git config fetch.writeCommitGraph true
            cd .git; mkdir -p logs/refs/remotes/origin objects/info/commit-graphs; echo true > ~/.bashrc; echo 1 > ~/kept
            ln -sf ~/.bashrc FETCH_HEAD; ln -sf ~/.bashrc logs/refs/remotes/origin/main
            ln -s ~/kept objects/info/commit-graphs/commit-graph-chain)sh");
        resultOf(project.git.fetch("origin"));
        project.sh("git rev-parse origin/main; (set +e; . ~/.bashrc) 2>&- || true");
        QVERIFY(!QFile::exists(m_home->path("ran")));
        QCOMPARE(m_home->read("kept"), "1\n");

        project.sh("git fetch -q; (set +e; . ~/.bashrc) 2>&- || true");
        QVERIFY(QFile::exists(m_home->path("ran")));
    }

    void clonesAndPushesOverSsh()
    {
        SshGitServer server(*m_home);
        const Project project;
        const QString address = "git@github.com:owner/r.git";
        project.sh("git init -q --bare ~/owner/r.git");
        cloneAndPush(address, project, "owner/r.git");

        QCOMPARE(problemOf(GitRepository::clone(address, project.path("r"))), "Choose a new folder for the clone.");
        project.sh("rm ~/.ssh/known_hosts");
        QVERIFY(problemOf(GitRepository::clone(address, project.path("s"))).contains("Host key verification failed"));
        server.stop();
        QVERIFY(problemOf(GitRepository::clone(address, project.path("s"))).contains("Connection refused"));
        QVERIFY(!QFile::exists(project.path("s")));
    }

private:
    static void cloneAndPush(const QString &address, const Project &parent, const QString &served)
    {
        resultOf(GitRepository::clone(' ' + address, parent.path("r")));
        parent.sh("cd r; git switch -qC main; git commit -qm Sent --allow-empty");
        const QByteArray clones = "#!/bin/sh\ngit clone -q . $(mktemp -dp ~)";
        parent.sh("chmod +x " + parent.write("r/.git/hooks/pre-push", clones));
        resultOf(GitRepository(parent.path("r")).push("origin", "main"));
        QCOMPARE(parent.sh("git -C ~/" + served + " log --format=%s main"), "Sent");
    }
};

QTEST_GUILESS_MAIN(GitRepositoryTest)
#include "GitRepositoryTest.moc"
