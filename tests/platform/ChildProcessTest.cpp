/*
 * Starts small shell scripts through ChildProcess and checks what they receive, what comes back
 * and how they end. Output arrives in callbacks and the end in the signal ended, both while the
 * event loop runs, so the tests wait with QSignalSpy or QTRY_VERIFY. Several scripts print a
 * process ID or a line first, to show that they are ready before they are told to end.
 */
#include "platform/ChildProcess.h"
#include <QTest>

#include <QElapsedTimer>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <csignal>
#include <unistd.h>

using namespace std::chrono_literals;

static Program shell(const QByteArray &script)
{
    return {"/bin/sh", {"-c", script}, {"PATH=/usr/bin:/bin"}};
}

// Call it before the event loop can deliver the end, as the spy misses earlier signals. If none
// comes within the default five seconds, an empty ProgramEnd is returned.
static ProgramEnd endOf(ChildProcess &process)
{
    QSignalSpy spy(&process, &ChildProcess::ended);
    return spy.wait() ? spy[0][0].value<ProgramEnd>() : ProgramEnd{};
}

class ChildProcessTest : public QObject
{
    Q_OBJECT

private slots:
    void carriesMoreThanAPipeHolds()
    {
        // Far more than a pipe takes at once. Since cat writes while it reads, both directions
        // have to be served in turn, or each side would wait for the other.
        const QByteArray sent(5'000'000, 'x');
        QByteArray output, errors;
        ChildProcess process(
            shell("cat; echo done >&2; exit 3"), [&](const QByteArray &bytes) { output += bytes; },
            [&](const QByteArray &bytes) { errors += bytes; });
        process.write(sent);
        // Without this cat would wait for more input and the script would not reach its exit.
        process.closeInput();
        const ProgramEnd end = endOf(process);
        QVERIFY(end.wasStarted);
        QCOMPARE(end.exitCode, 3);
        QVERIFY(output == sent);
        QCOMPARE(errors, "done\n");
    }

    void keepsOurDescriptorsToItself()
    {
        // Unlike ours, some that a library opens go on to children.
        const int open = dup(STDERR_FILENO);
        QByteArray output;
        ChildProcess process(shell("ls /proc/$$/fd"), [&](const QByteArray &bytes) { output += bytes; });
        QVERIFY(endOf(process).isSuccess());
        close(open);
        QCOMPARE(output, "0\n1\n2\n");
    }

    void asksNobodyInTheTerminal()
    {
        // A new session has none.
        ChildProcess process(shell("read -r process name state parent group session rest < /proc/$$/stat;"
                                   "[ $session = $$ ]"));
        QVERIFY(endOf(process).isSuccess());
    }

    void reportsAMissingProgram()
    {
        // The spy is attached after the constructor, so the failure has to be reported later and
        // not during construction.
        ChildProcess process(Program{"/missing"});
        QSignalSpy ended(&process, &ChildProcess::ended);
        QVERIFY(ended.wait());
        QVERIFY(!ended[0][0].value<ProgramEnd>().wasStarted);
        QVERIFY(!process.isRunning());
    }

    void endsWhatDoesNotWantToEnd()
    {
        QByteArray output;
        // The loop in the background inherits the ignored TERM, so shell and loop both have to be
        // killed.
        ChildProcess process(shell("trap '' TERM; (while :; do sleep 1; done) & echo $!; wait; wait; sleep 9"),
            [&](const QByteArray &bytes) { output += bytes; });
        QTRY_VERIFY(output.endsWith('\n'));
        process.terminate(100ms);
        QCOMPARE(endOf(process).signal, SIGKILL);
        const pid_t child = output.trimmed().toInt();
        // Signal 0 sends nothing and just asks whether the process exists. It is tried repeatedly
        // because a killed process remains until it is reaped.
        QTRY_VERIFY(kill(child, 0) != 0);
    }

    void endsWithItsOwner()
    {
        QByteArray output;
        auto process = std::make_unique<ChildProcess>(
            shell("sleep 60 & echo $!; wait"), [&](const QByteArray &bytes) { output += bytes; });
        QTRY_VERIFY(output.endsWith('\n'));
        // Destroying the object must end the sleep in the background too, not just the shell.
        process.reset();
        QTRY_VERIFY(kill(output.trimmed().toInt(), 0) != 0);
    }

    void endsByItselfWithALifeline()
    {
        // Descriptor 3 is the lifeline. TERM is ignored, so exit code 0 shows that the script
        // ended through it: terminate() leaves the word empty, terminateAlone() delivers "a".
        Program program = shell("trap '' TERM; read -r word <&3; echo \"told $word\"");
        program.hasLifeline = true;
        QByteArray output;
        const auto collect = [&](const QByteArray &bytes) { output += bytes; };
        ChildProcess ended(program, collect);
        ended.terminate();
        QCOMPARE(endOf(ended).exitCode, 0);
        ChildProcess endedAlone(program, collect);
        endedAlone.terminateAlone();
        QCOMPARE(endOf(endedAlone).exitCode, 0);
        QCOMPARE(output, "told \ntold a\n");
    }

    void handsOnNothingOnceItIsGone()
    {
        const QTemporaryDir folder;
        Program program = shell("read -r word <&3; echo late; sleep 0.2; touch done");
        program.folder = QFile::encodeName(folder.path());
        program.hasLifeline = true;
        // Shared with the callback, so the flag would still be valid if a call came late.
        const auto wasHeard = std::make_shared<std::atomic_bool>(false);
        // A temporary, destroyed at the end of this statement. That releases the read, and the
        // script then prints to an owner that is gone.
        ChildProcess(program, [wasHeard](const QByteArray &) { *wasHeard = true; });
        // The file appears 0.2 seconds after the output, which leaves time for a wrong callback to
        // show.
        QTRY_VERIFY(QFile::exists(folder.filePath("done")));
        QVERIFY(!*wasHeard);
    }

    void doesNotWaitForThoseWhoKeptThePipe()
    {
        QElapsedTimer time;
        time.start();
        // The sleep keeps the output pipe open for 20 seconds, so the end must be taken from the
        // shell's exit and not from the closing of the pipe.
        ChildProcess process(shell("sleep 20 & exit 0"));
        QVERIFY(endOf(process).isSuccess());
        QVERIFY(time.elapsed() < 5000);
    }
};

QTEST_GUILESS_MAIN(ChildProcessTest)
#include "ChildProcessTest.moc"
