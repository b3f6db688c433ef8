#include "platform/Sandbox.h"
#include "tests/platform/Household.h"
#include <QTest>

#include <QRandomGenerator>

#include <csignal>
#include <list>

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
    static constexpr auto person = Household::OrdinaryUser;

private slots:
    void initTestCase()
    {
        const QByteArray refusal = Household(person).refusal();
        if (!refusal.isEmpty())
            QSKIP(refusal);
    }

    void handsOnStreamsAndStatus()
    {
        const Household household(person);
        const QByteArray sent(5'000'000, 'x');
        const Output output, errors;
        ChildProcess process(household.walled("cat; echo done >&2; exit 3"), output.reader(), errors.reader());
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
            Household household = Household(person);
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
                stay.process = std::make_unique<ChildProcess>(
                    hasWalls ? stay.household.walled(script) : stay.household.open(script), stay.output.reader(),
                    stay.output.reader());
            }
        for (Stay &stay : all) {
            QTRY_COMPARE(stay.output.text(), "started\n");
            if (stay.end == "by itself")
                stay.process->write("\n");
            if (stay.end == "asked")
                stay.process->terminate();
            if (stay.end == "dropped")
                stay.process.reset();
            if (stay.end == "killed")
                for (const pid_t each : processesWith(stay.word))
                    if (getsid(each) == getsid(0))
                        kill(each, SIGKILL);
        }
        for (const Stay &stay : all) {
            const QByteArray name = (stay.hasWalls ? "walled, " : "open, ") + stay.end;
            QTRY_VERIFY2(!QFile::exists(stay.household.scratch()), name);
            QTRY_VERIFY2(processesWith(stay.word).isEmpty(), name);
            QVERIFY2(stay.household.run("ls -A project").isEmpty(), name);
        }
    }

    void leavesWhatTheUserHadItStart()
    {
        const Household household(person);
        const QByteArray word = newWord();
        const Output output;
        ChildProcess process(household.open("setsid sleep " + word + " & echo started; read -r line"), output.reader());
        QTRY_COMPARE(output.text(), "started\n");
        process.terminateAlone();
        endOf(process);
        QVERIFY(!QFile::exists(household.scratch()));
        const QList<pid_t> left = processesWith(word);
        QCOMPARE(left.size(), 1);
        kill(left[0], SIGKILL);
    }

    void endsAtAnyMomentOfTheStart()
    {
        const QByteArray word = newWord();
        std::list<Household> households;
        for (int time = 0; time < 200; time += 15) {
            const ChildProcess process(households.emplace_back(person).walled("sleep " + word));
            QTest::qWait(time);
        }
        for (const Household &household : households) {
            // The last thing that goes. Processes can't be seen at all while they become another program.
            QTRY_VERIFY(!QFile::exists(household.scratch()));
            QCOMPARE(household.run("ls -A project"), "");
        }
        QTRY_VERIFY(processesWith(word).isEmpty());
    }

    void endsWhoHidesBehindItsName()
    {
        const Household household(person);
        const QByteArray word = newWord();
        const Output output;
        // The name of a process is that of its file.
        ChildProcess process(
            household.open("cp /bin/sleep 'a\nb'; setsid './a\nb' " + word + " & echo started; wait"), output.reader());
        QTRY_COMPARE(output.text(), "started\n");
        QTRY_COMPARE(processesWith(word + '\0').size(), 1);
        process.terminate();
        endOf(process);
        QVERIFY(processesWith(word + '\0').isEmpty());
    }

    void leavesNothingWhenTheProjectIsGone()
    {
        const Household household(person);
        household.run("rmdir project");
        ChildProcess process(household.walled("true"));
        QCOMPARE(endOf(process).exitCode, 125);
        QVERIFY(!QFile::exists(household.scratch()));
    }

    void coversWhatAnotherProgramWrites()
    {
        const Household household(person);
        household.run("cd project; git init -q .; echo old >.env");
        WalledShell shell(household);
        QVERIFY(shell.run("cat .env") != 0);

        household.run(
            "cd project; echo new >x; mv x .env; mkdir -p a/b ../c; echo new >a/b/x.pem; echo new >../c/x.key;"
            "mv ../c a; rm -r .git; git init -q .");
        QTRY_VERIFY(shell.run("cat .env || cat a/b/x.pem || cat a/c/x.key || echo x >>.git/config") != 0);
        // The covers are only for those inside.
        QCOMPARE(household.run("cat project/.env project/a/c/x.key"), "new\nnew\n");
    }

    void keepsRepositoriesOutOfReach()
    {
        const Household household(person);
        household.run(
            "export GIT_CONFIG_COUNT=3 GIT_CONFIG_KEY_0=protocol.file.allow GIT_CONFIG_VALUE_0=always;"
            "export GIT_CONFIG_KEY_1=user.name GIT_CONFIG_VALUE_1=a GIT_CONFIG_KEY_2=user.email GIT_CONFIG_VALUE_2=b;"
            "git init -q library; git -C library commit -q --allow-empty -m begin; git init -q main; cd main;"
            "git submodule --quiet add ../library parts/here; git submodule --quiet add ../library parts/missing;"
            "git commit -q -m begin; git submodule --quiet deinit -f parts/missing; rmdir ../project;"
            "cp -r . ../project; git worktree add -q ../tree");
        {
            WalledShell shell(household);
            QCOMPARE(shell.run("git status && git -C parts/here log"), 0);
            QVERIFY(
                shell.run("echo x >>parts/here/.git || mv parts/here x || mv parts x || rm -r parts/here/.git") != 0);
            QVERIFY(shell.run("git init parts/missing || mv parts/missing x") != 0);
            QCOMPARE(shell.run("git init another && echo x >parts/here/x"), 0);
        }
        QTRY_VERIFY(!QFile::exists(household.scratch()));
        // A worktree's repository lies elsewhere, and can be read there.
        household.run(
            "mkdir -p morvik-scratch; rm -r project; mv tree project; git -C main worktree repair ../project");
        WalledShell shell(household);
        QCOMPARE(shell.run("git log && git status"), 0);
        QVERIFY(shell.run("git commit --allow-empty -m x || echo x >>../main/.git/config") != 0);
    }

    void keepsARepositoryOutOfReachUnderAnyName_data()
    {
        QTest::addColumn<QByteArray>("pointer");
        QTest::newRow("file") << QByteArray("echo gitdir: ./bare >.git");
        QTest::newRow("link") << QByteArray("ln -s bare .git");
    }
    void keepsARepositoryOutOfReachUnderAnyName()
    {
        QFETCH(QByteArray, pointer);
        const Household household(person);
        household.run("cd project; git init -q .; mv .git bare; " + pointer);
        WalledShell shell(household);
        QCOMPARE(shell.run("git status"), 0);
        QVERIFY(shell.run("git config a.b c || mv bare other || rm .git") != 0);
    }

    void sharesAProjectWithoutRepository()
    {
        const Household household(person);
        auto first = std::make_unique<WalledShell>(household);
        QCOMPARE(first->run("true"), 0);
        Sandbox::Places places = household.places();
        places.removesScratch = false;
        ChildProcess second(household.own(Sandbox::walled(household.script("true"), places)));
        QVERIFY(endOf(second).isSuccess());
        QVERIFY(first->run("git init . || rmdir .git") != 0);
        first.reset();
        QTRY_COMPARE(household.run("ls -A project"), "");
    }

    void sparesWhatIsMountedInAScratchFolder()
    {
        const Household household(person);
        household.run("mkdir -p morvik-scratch/disk; echo text >project/notes.txt");
        household.run("unshare --user --map-root-user --mount sh -c 'mount --bind project morvik-scratch/disk &&"
                      "../programs/sandbox/brindlark-sandbox tidy --scratch-in .'");
        QCOMPARE(household.run("cat project/notes.txt; ls"), "text\nmorvik-scratch\nproject\n");
    }

    void tidiesUpAfterACrash()
    {
        const Household household(person);
        household.run(
            "mkdir -p project/.git morvik-scratch/go/read; chmod -R a-w morvik-scratch/go; mkdir morvik-used other;"
            "mkdir -p real/.git; touch real/.git/HEAD");
        const QByteArray home = household.home().toUtf8();
        const Output output;
        const auto tidy = [&] {
            ChildProcess process(household.own({QFile::encodeName(Resources::helper("sandbox/brindlark-sandbox")),
                {"tidy", "--scratch-in", home, "--project", home + "/gone", "--project", home + "/project", "--project",
                    home + "/real"}}));
            return endOf(process).isSuccess();
        };
        ChildProcess user(
            {"/usr/bin/flock", {"-s", home + "/morvik-used", "sh", "-c", "echo held; read -r line"}}, output.reader());
        QTRY_COMPARE(output.text(), "held\n");
        QVERIFY(tidy());
        QCOMPARE(
            household.run("ls; ls -A project real"), "morvik-used\nother\nproject\nreal\nproject:\n\nreal:\n.git\n");
        user.closeInput();
        endOf(user);
        QVERIFY(tidy());
        QCOMPARE(household.run("ls"), "other\nproject\nreal\n");
    }
};

int main(int count, char **words)
{
    return runSandboxTest(SandboxEndTest(), count, words);
}

#include "SandboxEndTest.moc"
