#include "tests/platform/SandboxUser.h"
#include "tests/SilentMount.h"

#include <fcntl.h>
#include <thread>

class SandboxMountsTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { SilentMount::enterOwnNamespace(); }

private slots:
    void startsBesideMountsThatDoNotAnswerAndHidesThem()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QTemporaryDir home(QDir::homePath() + "/brindlark-XXXXXX"), top("/brindlark-XXXXXX");
        std::list<SilentMount> mounts;
        for (const QString &folder : {QString("/mnt"), QString("/opt"), home.path(), top.path()})
            if (!mounts.emplace_back(folder).isMounted())
                QSKIP("Needs /dev/fuse and the right to mount.");

        WalledShell shell(user);
        QCOMPARE(shell.run("echo begun"), 0);
        QCOMPARE(shell.run("test -z \"$(ls -A /mnt)$(ls -A " + top.path().toUtf8() + ")\""), 0);
    }

    void hidesWhatPeopleKeepBesideTheSystem_data()
    {
        QTest::addColumn<QString>("folder");
        QTest::newRow("a folder that the system doesn't know") << "/brindlark-XXXXXX";
        QTest::newRow("mail") << "/var/mail/brindlark-XXXXXX";
    }
    void hidesWhatPeopleKeepBesideTheSystem()
    {
        QFETCH(QString, folder);
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QTemporaryDir top(folder);
        if (!top.isValid())
            QSKIP("Needs the right to make a folder there.");
        QVERIFY(QDir(top.path()).mkdir("shop"));
        QCOMPARE(WalledShell(user).run("test -e " + top.filePath("shop").toUtf8()), 1);
    }

    void takesNoFolderAroundTheProjectForItsRepository_data()
    {
        QTest::addColumn<QByteArray>("claim");
        QTest::newRow("by its settings") << QByteArray(
            "git config -f config core.worktree project; echo 'gitdir: ..' >project/.git");
        QTest::newRow("as a worktree") << QByteArray("mkdir -p worktrees/a; echo $PWD/project/.git >worktrees/a/gitdir;"
                                                     "echo 'gitdir: ../worktrees/a' >project/.git");
    }
    void takesNoFolderAroundTheProjectForItsRepository()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        QFETCH(QByteArray, claim);
        user.run("echo secret >letter;" + claim);
        QCOMPARE(WalledShell(user).run("touch page && test ! -e ../letter"), 0);
    }

    // Commands of a project around this one can lay its secrets there. They can't read them, and ours must not, either.
    void coversSecretsInTheProjectsRepository_data()
    {
        QTest::addColumn<QByteArray>("claim");
        QTest::newRow("its own") << QByteArray("git init -q project; mv keys project/.git");
        QTest::newRow("elsewhere") << QByteArray(
            "git init -q --bare keys; git config -f keys/config core.worktree ../project; git config -f keys/config "
            "core.bare false; echo 'gitdir: ../keys' >project/.git; mkdir keys/keys; mv keys/server.key keys/keys");
    }
    void coversSecretsInTheProjectsRepository()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        QFETCH(QByteArray, claim);
        user.run("mkdir keys; echo secret >keys/server.key;" + claim);
        WalledShell shell(user);
        const QByteArray read = "cat $(git rev-parse --git-dir)/keys/";
        QCOMPARE(shell.run("test -d $(git rev-parse --git-dir)/keys && ! " + read + "server.key"), 0);
        user.run("mkdir more; echo secret >more/late.pem; mv more $(git -C project rev-parse --absolute-git-dir)/keys");
        QTRY_COMPARE(shell.run("test -d $(git rev-parse --git-dir)/keys/more && ! " + read + "more/late.pem"), 0);
    }

    // As commands of a project around this one could do.
    void opensNothingThatTakesTheProjectsPlace_data()
    {
        QTest::addColumn<QByteArray>("folder");
        QTest::newRow("the project") << QByteArray("/project");
        QTest::newRow("its repository") << QByteArray("/own");
    }
    void opensNothingThatTakesTheProjectsPlace()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        user.run("mkdir -p letters own/worktrees/a; echo secret >letters/letter; ln -s letters link;"
                 "echo $PWD/project/.git >own/worktrees/a/gitdir; echo 'gitdir: ../own/worktrees/a' >project/.git");
        QFETCH(QByteArray, folder);
        const std::jthread exchange([folder, home = QFile::encodeName(user.home())](const std::stop_token &end) {
            while (!end.stop_requested()) {
                renameat2(AT_FDCWD, home + folder, AT_FDCWD, home + "/link", RENAME_EXCHANGE);
                std::this_thread::sleep_for(std::chrono::milliseconds(2));
            }
        });
        for (int count = 0; count < 15; ++count) {
            user.run("mkdir -p morvik-scratch/home");
            const Output output;
            ChildProcess process(user.walled("cat letter ../own/letter"), output.reader());
            endOf(process);
            QCOMPARE(output.text(), "");
        }
    }

    // There a program would find its own environment, which it can't read in /proc.
    void hidesTheProcessesInTheFolderOfAnotherSystem()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QTemporaryDir folder("/var/lib/brindlark-XXXXXX");
        const QByteArray processes = QFile::encodeName(folder.path());
        if (!folder.isValid() || mount("proc", processes, "proc", 0, nullptr) != 0)
            QSKIP("Needs the right to mount.");
        const auto unmount = qScopeGuard([&] { umount2(processes, MNT_DETACH); });
        QVERIFY(QFile::exists(folder.filePath("self/environ")));
        QCOMPARE(WalledShell(user).run("test -e " + processes + "/self/environ"), 1);
    }

    void hidesThePasswordsOfOthersFromRoot()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QTemporaryDir folder("/etc/brindlark-XXXXXX");
        const QByteArray file = QFile::encodeName(folder.filePath("passwords"));
        const QByteArray change = "umask 077; echo secret >" + file + ".new; mv " + file + ".new " + file;
        if (!folder.isValid() || !QFile::setPermissions(folder.path(), QFile::Permissions(0x7755)))
            QSKIP("Needs the right to make a folder there.");
        user.run(change);
        const QByteArray closed = QFile::encodeName(folder.filePath("closed"));
        user.run("mkdir -m 700 " + closed + "; echo secret >" + closed + "/key");
        WalledShell shell(user);
        QCOMPARE(shell.run("test ! -s " + file), 0);
        QCOMPARE(shell.run("test -e " + closed + "/key"), 1);
        user.run(change);
        QCOMPARE(user.run("cat " + file), "secret\n");
        QCOMPARE(shell.run("sleep 0.5; test ! -s " + file), 0);
    }

    // Else the user takes a stick away before all is written.
    void letsNobodyUnmountTheDiskThatItUses_data()
    {
        QTest::addColumn<QByteArray>("disk");
        QTest::addColumn<QByteArray>("repository");
        QTest::newRow("the project's") << QByteArray("project") << QByteArray("git init -q project");
        QTest::newRow("its repository's")
            << QByteArray("own")
            << QByteArray("git init -q --bare own; git config -f own/config core.worktree ../project;"
                          "git config -f own/config core.bare false; echo 'gitdir: ../own' >project/.git");
    }
    void letsNobodyUnmountTheDiskThatItUses()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        QFETCH(QByteArray, disk);
        QFETCH(QByteArray, repository);
        user.run("mkdir -p " + disk);
        const QByteArray folder = QFile::encodeName(user.home()) + '/' + disk;
        if (mount("disk", folder, "tmpfs", 0, nullptr) != 0)
            QSKIP("Needs the right to mount.");
        const auto unmount = qScopeGuard([&] { umount2(folder, MNT_DETACH); });
        user.run(repository);
        {
            WalledShell shell(user);
            QCOMPARE(shell.run("git rev-parse --git-dir"), 0);
            QVERIFY(umount2(folder, 0) != 0);
        }
        QVERIFY(QTest::qWaitFor([&] { return umount2(folder, 0) == 0; }));
    }

    void leavesRoomOnTheDisk()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QByteArray project = QFile::encodeName(user.project());
        if (mount("disk", project, "tmpfs", 0, "size=40m") != 0)
            QSKIP("Needs the right to mount.");
        const auto unmount = qScopeGuard([&] { umount2(project, MNT_DETACH); });
        WalledShell shell(user);
        QCOMPARE(shell.run("$SHELL -c 'head -c 25M /dev/zero >most; sleep 0.5; rm most'"), 0);
        // The first goes on in the background.
        QCOMPARE(shell.run("$SHELL -c '(sleep 2; head -c 35M /dev/zero >all; sleep 93) >/dev/null 2>&1 &'"), 0);
        QCOMPARE(shell.run("$SHELL -c 'sleep 92'"), 137);
        QVERIFY2(shell.said().contains("the disk is nearly full"), shell.said());
        QCOMPARE(shell.run("$SHELL -c '! pgrep sleep && rm all'"), 0);
    }
};

QTEST_GUILESS_MAIN(SandboxMountsTest)
#include "SandboxMountsTest.moc"
