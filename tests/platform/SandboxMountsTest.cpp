#include "tests/platform/SandboxUser.h"
#include "tests/SilentMount.h"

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

    void hidesFoldersThatTheSystemDoesNotKnow()
    {
        const SandboxUser user;
        if (const QByteArray refusal = user.refusal(); !refusal.isEmpty())
            QSKIP(refusal);
        const QTemporaryDir top("/brindlark-XXXXXX");
        if (!top.isValid())
            QSKIP("Needs the right to make a folder there.");
        QVERIFY(QDir(top.path()).mkdir("shop"));
        QCOMPARE(WalledShell(user).run("test -e " + top.filePath("shop").toUtf8()), 1);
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
};

QTEST_GUILESS_MAIN(SandboxMountsTest)
#include "SandboxMountsTest.moc"
