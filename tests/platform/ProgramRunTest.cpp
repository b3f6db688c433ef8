#include "platform/ProgramRun.h"

#include "tests/resultOf.h"
#include "tests/TestFolder.h"

static Program shell(const QByteArray &script, const QString &folder = "/")
{
    return {"/bin/sh", {"-c", script}, {"PATH=/usr/bin:/bin"}, folder.toUtf8()};
}

class ProgramRunTest : public QObject
{
    Q_OBJECT

private slots:
    void givesBothStreamsAndTheEnd()
    {
        ProgramRun run(shell("cat; echo first >&2; head -c 900000 /dev/zero >&2; echo last >&2; exit 3"),
            {.input = QByteArray(500'000, 'a')});
        const ProgramResult result = resultOf(run.result());
        QCOMPARE(result.output, QByteArray(500'000, 'a'));
        QCOMPARE(result.end.exitCode, 3);
        QCOMPARE(result.errors.size(), 64 * 1024);
        QVERIFY(result.errors.startsWith("first") && result.errors.endsWith("last\n"));
        QVERIFY(!resultOf(ProgramRun({"/missing"}).result()).end.wasStarted);
    }

    void cutsOnlyWhatPassesALimit_data()
    {
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<QByteArray>("output");
        QTest::addColumn<bool>("wasCut");
        QTest::newRow("exactly the bytes") << QByteArray("printf 12345678") << QByteArray("12345678") << false;
        QTest::newRow("endless bytes") << QByteArray("yes 123456789") << QByteArray("12345678") << true;
        QTest::newRow("exactly the lines") << QByteArray("seq 2") << QByteArray("1\n2\n") << false;
        QTest::newRow("endless lines") << QByteArray("yes") << QByteArray("y\ny\n") << true;
    }
    void cutsOnlyWhatPassesALimit()
    {
        QFETCH(QByteArray, script);
        const ProgramResult result = resultOf(ProgramRun(shell(script), {.mostBytes = 8, .mostLines = 2}).result());
        QTEST(result.output, "output");
        QTEST(result.wasCut, "wasCut");
    }

    void aDroppedRunTidiesUpOrFinishes_data()
    {
        QTest::addColumn<bool>("mustFinish");
        QTest::addColumn<Program::WithoutOwner>("atQuit");
        QTest::addColumn<bool>("quits");
        QTest::addColumn<QByteArray>("end");
        const QByteArray tidied = "tidied\n", finished = "finished\n";
        using enum Program::WithoutOwner;
        QTest::newRow("reading") << false << isTerminated << false << tidied;
        QTest::newRow("writing") << true << isTerminated << false << finished;
        QTest::newRow("writing when the application quits") << true << isTerminated << true << tidied;
        QTest::newRow("writing what must be whole then, too") << true << goesOn << true << finished;
        QTest::newRow("with changes set aside") << true << isInterrupted << true << QByteArray("restored\n");
    }
    void aDroppedRunTidiesUpOrFinishes()
    {
        QFETCH(bool, mustFinish);
        QFETCH(Program::WithoutOwner, atQuit);
        QFETCH(bool, quits);
        QFETCH(QByteArray, end);
        const TestFolder folder;
        {
            // Git ends at once, here the outer shell, and its hook later.
            const ProgramRun run(
                shell("(trap 'echo tidied > end; exit' TERM; "
                      "trap 'kill -KILL $$; sleep 1; echo more && echo restored > end; exit' INT; touch started; "
                      "until [ -e dropped ]; do sleep 0.02; done; echo finished > end); true",
                    folder.path()),
                {.mustFinish = mustFinish, .atQuit = atQuit});
            QTRY_VERIFY(QFile::exists(folder.path("started")));
        }
        // As the application does in its destructor.
        if (quits)
            qDeleteAll(qApp->findChildren<ChildProcess *>());
        folder.write("dropped");
        QTRY_COMPARE(folder.read("end"), end);
    }
};

QTEST_GUILESS_MAIN(ProgramRunTest)
#include "ProgramRunTest.moc"
