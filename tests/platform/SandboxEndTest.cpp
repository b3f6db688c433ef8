#include "platform/Sandbox.h"
#include "tests/platform/SandboxUser.h"
#include <QTest>

#include <QCryptographicHash>
#include <QRandomGenerator>

#include <csignal>
#include <list>
#include <sys/wait.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The processes on this computer with the word in their command line.
static QList<pid_t> processesWith(const QByteArray &word)
{
    QList<pid_t> found;
    for (const QString &process : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        QFile file("/proc/" + process + "/cmdline");
        if (file.open(QFile::ReadOnly) && file.readAll().contains(word))
            found += process.toInt();
    }
    return found;
}

/// A number of seconds that no other process sleeps.
static QByteArray newWord()
{
    return "7654" + QByteArray::number(QRandomGenerator::global()->bounded(100'000, 999'999));
}

/// What a sandbox needs while it runs, what it leaves, and what it does when others change the project.
class SandboxEndTest : public QObject
{
    Q_OBJECT

    // The harder case, where there is a choice.
    static constexpr auto person = SandboxUser::OrdinaryUser;

private slots:
    void initTestCase()
    {
        const QByteArray refusal = SandboxUser(person).refusal();
        if (!refusal.isEmpty())
            QSKIP(refusal);
    }

    void handsOnStreamsAndStatus()
    {
        const SandboxUser user(person);
        const QByteArray sent(5'000'000, 'x');
        const Output output, errors;
        ChildProcess process(user.walled("cat; echo done >&2; exit 3"), output.reader(), errors.reader());
        process.write(sent);
        process.closeInput();
        QCOMPARE(endOf(process).exitCode, 3);
        QVERIFY(output.text() == sent);
        QCOMPARE(errors.text(), "done\n");
    }

    void endsAllWhoWantToStay()
    {
        struct Stay
        {
            bool hasWalls;
            QByteArray end;
            SandboxUser user = SandboxUser(person);
            QByteArray word = newWord();
            Output output = {};
            std::unique_ptr<ChildProcess> process = {};
        };
        // All at the same time, because each takes the second that programs have to end.
        std::list<Stay> all;
        for (const bool hasWalls : {true, false})
            for (const char *end : {"by itself", "asked", "dropped", "killed"}) {
                Stay &stay = all.emplace_back(hasWalls, end);
                const QByteArray script = "trap '' TERM; setsid sh -c 'trap \"\" TERM; (sleep " + stay.word +
                                          "; true) & echo started; wait' & read -r line; exit 0";
                stay.process =
                    std::make_unique<ChildProcess>(hasWalls ? stay.user.walled(script) : stay.user.open(script),
                        stay.output.reader(), stay.output.reader());
            }
        for (Stay &stay : all) {
            QTRY_COMPARE(stay.output.text(), "started\n");
            if (stay.end == "by itself")
                stay.process->write("\n");
            if (stay.end == "asked")
                stay.process->terminate();
            if (stay.end == "dropped")
                stay.process.reset();
            // Only the one that we have started ourselves.
            siginfo_t state;
            if (stay.end == "killed")
                for (const pid_t each : processesWith(stay.word))
                    if (waitid(P_PID, id_t(each), &state, WEXITED | WNOHANG | WNOWAIT) == 0)
                        kill(each, SIGKILL);
        }
        for (const Stay &stay : all) {
            const QByteArray name = (stay.hasWalls ? "walled, " : "open, ") + stay.end;
            QTRY_VERIFY2(!QFile::exists(stay.user.scratch()), name);
            QTRY_VERIFY2(processesWith(stay.word).isEmpty(), name);
            QVERIFY2(stay.user.run("ls -A project").isEmpty(), name);
        }
    }

    void leavesWhatTheUserHadItStart()
    {
        const SandboxUser user(person);
        const QByteArray word = newWord();
        const Output output;
        ChildProcess process(user.open("setsid sleep " + word + " & echo started; read -r line"), output.reader());
        QTRY_COMPARE(output.text(), "started\n");
        process.terminateAlone();
        endOf(process);
        QVERIFY(!QFile::exists(user.scratch()));
        const QList<pid_t> left = processesWith(word);
        QCOMPARE(left.size(), 1);
        kill(left[0], SIGKILL);
    }

    void keepsNoneOfThoseThatHaveEnded()
    {
        const SandboxUser user(person);
        const Output output;
        ChildProcess process(user.open("for i in 1 2 3; do $SHELL -c true; done; sleep 0.1 & sleep 0.5; "
                                       "test \"$(cat /proc/$PPID/task/*/children | xargs)\" = $$"),
            output.reader(), output.reader());
        QVERIFY2(endOf(process).isSuccess(), output.text());
    }

    void endsAtAnyMomentOfTheStart()
    {
        const QByteArray word = newWord();
        std::list<SandboxUser> users;
        for (int time = 0; time < 200; time += 15) {
            const ChildProcess process(users.emplace_back(person).walled("sleep " + word));
            QTest::qWait(time);
        }
        for (const SandboxUser &user : users) {
            // The last thing that goes. Processes can't be seen at all while they become another program.
            QTRY_VERIFY(!QFile::exists(user.scratch()));
            QCOMPARE(user.run("ls -A project"), "");
        }
        QTRY_VERIFY(processesWith(word).isEmpty());
    }

    void endsWhoHidesBehindItsName()
    {
        const SandboxUser user(person);
        const QByteArray word = newWord();
        const Output output;
        // The name of a process is that of its file.
        ChildProcess process(
            user.open("cp /bin/sleep 'a\nb'; setsid './a\nb' " + word + " & echo started; wait"), output.reader());
        QTRY_COMPARE(output.text(), "started\n");
        // Until then it is setsid, and can't be seen at all while it changes.
        const auto hasTheName = [](pid_t each) {
            QFile name(QString("/proc/%1/comm").arg(each));
            return name.open(QFile::ReadOnly) && name.readAll() == "a\nb\n";
        };
        QTRY_VERIFY(std::ranges::any_of(processesWith(word + '\0'), hasTheName));
        process.terminate();
        endOf(process);
        QVERIFY(processesWith(word + '\0').isEmpty());
    }

    void leavesNothingWhenTheProjectIsGone()
    {
        const SandboxUser user(person);
        user.run("rmdir project");
        ChildProcess process(user.walled("true"));
        QCOMPARE(endOf(process).exitCode, 125);
        QVERIFY(!QFile::exists(user.scratch()));
    }

    void coversWhatAnotherProgramWrites()
    {
        const SandboxUser user(person);
        user.run("cd project; git init -q .; echo old >.env");
        WalledShell shell(user);
        QVERIFY(shell.run("grep old .env") != 0);

        user.run(
            "cd project; echo new >x; mv x .env; mkdir -p a/b ../c; echo new >a/b/x.pem; echo new >../c/x.key;"
            "mv ../c a; rm -r .git; git init -q .; echo {} >opencode.json; mkdir -p ../d/plugin; mv ../d .opencode");
        QTRY_VERIFY(shell.run("grep new .env || cat a/b/x.pem || cat a/c/x.key || echo x >>.git/config") != 0);
        QTRY_VERIFY(shell.run("cat opencode.json || ls .opencode/plugin") != 0);
        // The covers are only for those inside.
        QCOMPARE(user.run("cat project/.env project/a/c/x.key"), "new\nnew\n");
    }

    void keepsCommandsApartThroughAnUpdate()
    {
        const SandboxUser user(person);
        WalledShell shell(user);
        QCOMPARE(shell.run("true"), 0);
        user.replaceLauncher();
        QCOMPARE(shell.run("$SHELL -c 'echo $HOME'"), 0);
        QVERIFY2(shell.said().startsWith(user.scratch().toUtf8() + "/home\n"), shell.said());
    }

    void keepsRepositoriesOutOfReach()
    {
        const SandboxUser user(person);
        user.run(
            "export GIT_CONFIG_COUNT=3 GIT_CONFIG_KEY_0=protocol.file.allow GIT_CONFIG_VALUE_0=always;"
            "export GIT_CONFIG_KEY_1=user.name GIT_CONFIG_VALUE_1=a GIT_CONFIG_KEY_2=user.email GIT_CONFIG_VALUE_2=b;"
            "git init -q library; git -C library commit -q --allow-empty -m begin; git init -q main; cd main;"
            "git submodule --quiet add ../library parts/here; git submodule --quiet add ../library parts/missing;"
            "git commit -q -m begin; git submodule --quiet deinit -f parts/missing; rmdir ../project;"
            "cp -r . ../project; git worktree add -q ../tree");
        {
            WalledShell shell(user);
            QCOMPARE(shell.run("git status && git -C parts/here log"), 0);
            QVERIFY(
                shell.run("echo x >>parts/here/.git || mv parts/here x || mv parts x || rm -r parts/here/.git") != 0);
            QVERIFY(shell.run("git init parts/missing || mv parts/missing x") != 0);
            QCOMPARE(shell.run("git init another && echo x >parts/here/x"), 0);
        }
        QTRY_VERIFY(!QFile::exists(user.scratch()));
        // A worktree's repository lies elsewhere, and can be read there.
        user.run(
            "mkdir -p morvik-scratch/home; rm -r project; mv tree project; git -C main worktree repair ../project");
        WalledShell shell(user);
        QCOMPARE(shell.run("git log && git status"), 0);
        QVERIFY(shell.run("git commit --allow-empty -m x || echo x >>../main/.git/config") != 0);
    }

    void startsBesideAnySubmodule_data()
    {
        QTest::addColumn<QByteArray>("state");
        QTest::newRow("with an empty repository") << "add sub; mkdir -p sub/.git"_ba;
        QTest::newRow("that can't be entered") << "add sub; mkdir -m 0 sub"_ba;
        QTest::newRow("whose path just fits") << "touch sub; add sub$(yes /d | tr -d '\n' |"
                                                 "head -c $(((4088 - ${#PWD}) / 2 * 2)))"_ba;
    }
    void startsBesideAnySubmodule()
    {
        QFETCH(QByteArray, state);
        const SandboxUser user(person);
        user.run("add() { git update-index --add --cacheinfo 160000," + QByteArray(40, '1') +
                 ",$1; }; cd project; git init -q;" + state);
        QCOMPARE(WalledShell(user).run("! git init sub"), 0);
    }

    void bringsNoDeletedSubmoduleBack()
    {
        const SandboxUser user(person);
        const QByteArray add = "git update-index --add --cacheinfo 160000," + QByteArray(40, '1') + ',';
        user.run("cd project; git init -q; mkdir -p parts/empty;" + add + "parts/empty;" + add + "parts/gone;" + add +
                 "more/a;" + add + "more/b;" + add + "used");
        auto first = std::make_unique<WalledShell>(user);
        QCOMPARE(first->run("! git init parts/gone && ! git init more/b"), 0);
        Sandbox::Places places = user.places();
        places.removesScratch = false;
        ChildProcess second(user.own(Sandbox::walled(user.script("true"), places)));
        QVERIFY(endOf(second).isSuccess());
        QCOMPARE(first->run("! git init parts/gone && ! git init more/b"), 0);
        user.run("touch project/used/file");
        first.reset();
        QTRY_COMPARE(user.run("cd project; find parts more used -printf '%p %m\n' 2>&- | sort"),
            "parts 755\nparts/empty 755\nused 755\nused/file 644\n");
    }

    void takesNoSubmoduleAtItsWord()
    {
        const SandboxUser user(person);
        const QByteArray outside = user.home().toUtf8() + "/made";
        const QByteArray add = "git update-index --add --cacheinfo 160000," + QByteArray(40, '1') + ',';
        user.run("cd project; git init -q; mkdir kept; echo secret >kept/.env;" + add + "kept;" + add + "X" +
                 outside.sliced(1) + ';' + add + "X");
        QFile index(user.project() + "/.git/index");
        QVERIFY(index.open(QFile::ReadWrite));
        QByteArray bytes = index.readAll().chopped(20);
        bytes.replace("X" + outside.sliced(1), outside).replace(QByteArray("\0\1X\0", 4), QByteArray("\0\1.\0", 4));
        QVERIFY(index.seek(0));
        index.write(bytes + QCryptographicHash::hash(bytes, QCryptographicHash::Sha1));
        index.close();
        const QByteArray listed = user.run("git -C project ls-files");
        QVERIFY2(listed.contains(outside) && listed.contains(".\n"), listed);
        QCOMPARE(WalledShell(user).run("! grep secret kept/.env"), 0);
        QVERIFY(!QFile::exists(outside));
    }

    void runsNothingThatTheRepositoryNames()
    {
        const SandboxUser user(person);
        // To list what its index leaves out, git has to read a folder that is missing.
        user.run(
            "cd project; git init -q; mkdir kept left; touch kept/a left/b; git add .;"
            "git -c user.name=a -c user.email=b commit -qm begin; git sparse-checkout set --cone --sparse-index kept;"
            "rm -r .git/objects/$(git rev-parse @:left | sed 's|..|&/|'); git config extensions.partialClone origin;"
            "git config remote.origin.promisor true; git config protocol.ext.allow always;"
            "git config remote.origin.url \"ext::touch $PWD/mark\"");
        QCOMPARE(WalledShell(user).run("true"), 0);
        QVERIFY(!QFile::exists(user.project() + "/mark"));
        user.run("git -C project ls-files --stage");
        QVERIFY(QFile::exists(user.project() + "/mark"));
    }

    void keepsARepositoryOutOfReachUnderAnyName_data()
    {
        QTest::addColumn<QByteArray>("move");
        QTest::addColumn<QByteArray>("workTree");
        QTest::newRow("file") << "mv .git bare; echo gitdir: ./bare >.git"_ba
                              << "."_ba;
        QTest::newRow("link") << "mv .git bare; ln -s bare .git"_ba
                              << "."_ba;
        QTest::newRow("further down") << "mkdir -p a/b; mv .git a/b/bare; echo gitdir: a/b/bare >.git"_ba
                                      << "."_ba;
        QTest::newRow("beyond another link")
            << "mkdir a b; mv .git b/bare; ln -s ../b a/link; ln -s a/link/bare .git"_ba
            << "."_ba;
        QTest::newRow("with its settings beyond another link")
            << "mkdir a b; mv .git b/bare; ln -s ../b a/link; mkdir .git; cp b/bare/HEAD .git; "
               "echo ../a/link/bare >.git/commondir"_ba
            << "."_ba;
        QTest::newRow("beside its worktree")
            << "mv .git bare; git -C bare config core.bare true; git -C bare worktree add -q ../tree"_ba
            << "tree"_ba;
    }
    void keepsARepositoryOutOfReachUnderAnyName()
    {
        QFETCH(QByteArray, move);
        QFETCH(QByteArray, workTree);
        const SandboxUser user(person);
        user.run(
            "cd project; git init -q .; git -c user.name=a -c user.email=b commit -q --allow-empty -m begin; " + move);
        WalledShell shell(user);
        QCOMPARE(shell.run("git -C " + workTree + " status"), 0);
        QVERIFY(shell.run("echo x >>$(find . -path '*bare/config') || mv bare other || mv a/link other || mv a other "
                          "|| rm .git") != 0);
    }

    void sharesAProjectWithoutRepository()
    {
        const SandboxUser user(person);
        auto first = std::make_unique<WalledShell>(user);
        QCOMPARE(first->run("true"), 0);
        Sandbox::Places places = user.places();
        places.removesScratch = false;
        ChildProcess second(user.own(Sandbox::walled(user.script("true"), places)));
        QVERIFY(endOf(second).isSuccess());
        QVERIFY(first->run("git init . || rmdir .git") != 0);
        user.run("mv project moved");
        first.reset();
        QTRY_COMPARE(user.run("ls -A moved"), "");
    }

    void sparesWhatIsMountedInAScratchFolder()
    {
        const SandboxUser user(person);
        user.run("mkdir -p morvik-scratch/disk; echo text >project/notes.txt");
        user.run("unshare --user --map-root-user --mount sh -c 'mount --bind project morvik-scratch/disk &&"
                 "../programs/sandbox/brindlark-sandbox tidy --scratch-in .'");
        QCOMPARE(user.run("cat project/notes.txt; ls"), "text\nmorvik-scratch\nproject\n");
    }

    void tidiesUpAfterACrash()
    {
        const SandboxUser user(person);
        user.run(
            "mkdir -p project/.git morvik-scratch/go/read; chmod -R a-w morvik-scratch/go; mkdir morvik-used other;"
            "mkdir -p real/.git; touch real/.git/HEAD");
        const QByteArray home = user.home().toUtf8();
        const Output output;
        const auto tidy = [&] {
            ChildProcess process(user.own({QFile::encodeName(Resources::helper("sandbox/brindlark-sandbox")),
                {"tidy", "--scratch-in", home, "--project", home + "/gone", "--project", home + "/project", "--project",
                    home + "/real"}}));
            return endOf(process).isSuccess();
        };
        ChildProcess owner(
            {"/usr/bin/flock", {"-s", home + "/morvik-used", "sh", "-c", "echo held; read -r line"}}, output.reader());
        QTRY_COMPARE(output.text(), "held\n");
        QVERIFY(tidy());
        QCOMPARE(user.run("ls; ls -A project real"), "morvik-used\nother\nproject\nreal\nproject:\n\nreal:\n.git\n");
        owner.closeInput();
        endOf(owner);
        QVERIFY(tidy());
        QCOMPARE(user.run("ls"), "other\nproject\nreal\n");
    }
};

int main(int count, char **words)
{
    return runSandboxTest<SandboxEndTest>(count, words);
}

#include "SandboxEndTest.moc"
