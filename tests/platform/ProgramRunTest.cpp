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
        QTest::addColumn<bool>("survivesQuit");
        QTest::addColumn<bool>("quits");
        QTest::addColumn<QByteArray>("end");
        const QByteArray tidied = "tidied\n", finished = "finished\n";
        QTest::newRow("reading") << false << false << false << tidied;
        QTest::newRow("writing") << true << false << false << finished;
        QTest::newRow("writing when the application quits") << true << false << true << tidied;
        QTest::newRow("writing what must be whole then, too") << true << true << true << finished;
    }
    void aDroppedRunTidiesUpOrFinishes()
    {
        QFETCH(bool, mustFinish);
        QFETCH(bool, survivesQuit);
        QFETCH(bool, quits);
        QFETCH(QByteArray, end);
        const TestFolder folder;
        {
            const ProgramRun run(shell("trap 'echo tidied > end; exit' TERM; touch started; "
                                       "until [ -e dropped ]; do sleep 0.02; done; echo finished > end",
                                     folder.path()),
                {.mustFinish = mustFinish, .survivesQuit = survivesQuit});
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
