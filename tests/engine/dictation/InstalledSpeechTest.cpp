/*
 * Tests dictation from its start to its end or its problem. A Listening starts dictating as soon
 * as it is constructed, collects the words in results and leaves the outcome in end, which
 * waitForEnd() waits for. One test puts shell scripts in place of the helper to try its output and
 * exit codes; the others run without a sound server or with a VirtualMicrophone. init() resets
 * both environment variables before each row, so a test has to set them before it creates its
 * Listening.
 */
#include "engine/dictation/InstalledSpeech.h"
#include "base/Problem.h"
#include "base/Scope.h"
#include "tests/engine/dictation/VirtualMicrophone.h"
#include "tests/helpers/dictation/Recordings.h"

#include <QRegularExpression>

/// One dictation, with all that it has reported.
struct Listening final : ProblemListener
{
    InstalledSpeech speech;
    QStringList results;
    /// "finished", or the sentence of its problem.
    QString end;
    // Declared last, so it is destroyed before the members that the coroutine uses.
    Scope work{*this};

    explicit Listening(const QString &locale = "en_US") : speech(QLocale(locale)) { work.start(listen()); }
    void hear(const Problem &problem) override { end = problem.sentence(); }
    bool waitForEnd()
    {
        return QTest::qWaitFor([this] { return !end.isEmpty(); }, 60'000);
    }

    Task<> listen()
    {
        const auto keep = [this](const QString &words) { results += words; };
        co_await speech.listen(keep);
        // An exception from speech.listen() skips this line; the sentence of a problem comes
        // through hear() instead.
        end = "finished";
    }
};

class InstalledSpeechTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        qunsetenv("BRINDLARK_RESOURCES");
        // The tests must not reach the sound server of the machine they run on.
        qputenv("PULSE_SERVER", "unix:/nonexistent");
    }

    void readsWhatTheHelperSays_data()
    {
        QTest::addColumn<QString>("locale");
        QTest::addColumn<QByteArray>("script");
        QTest::addColumn<QString>("words");
        QTest::addColumn<QString>("end");
        const auto row = [](const char *name, const QString &locale, const QByteArray &script, const QString &words,
                             const QString &end) { QTest::newRow(name) << locale << script << words << end; };
        const QString unavailable = "On-device dictation is unavailable for this language.";
        const QString stopped = "Dictation stopped unexpectedly.";
        row("the last line holds", "en_US", "echo go; echo go on", "go on", "finished");
        // The pieces make the lines "go" and "go on", and the second is complete only after the
        // pause.
        row("a line in two pieces", "en_IN", "printf 'go\\ngo '; sleep 0.1; echo on", "go on", "finished");
        row("nothing was said", "C", "echo", "", "finished");
        // The unfinished "go o" must not count as a result.
        row("dies in the middle of a line", "en_GB", "printf 'go\\ngo o'; kill -9 $$", "go", stopped);
        row("an inner error", "en_US", "exit 1", "", stopped);
        row("no model", "en_US", "exit 3", "", unavailable);
        // The script itself would succeed, so it is the language that has to be refused.
        row("German", "de_DE", "echo go", "", unavailable);
    }
    void readsWhatTheHelperSays()
    {
        QFETCH(QString, locale);
        QFETCH(QByteArray, script);
        const TestFolder resources;
        const QString helper = resources.write("dictation/brindlark-dictation", "#!/bin/sh\n" + script);
        // The system needs the execute bit to start the script, and the shell has to be able to
        // read it.
        QFile::setPermissions(helper, QFile::ReadOwner | QFile::ExeOwner);
        qputenv("BRINDLARK_RESOURCES", resources.path().toUtf8());

        Listening listening(locale);
        QVERIFY(listening.waitForEnd());
        QTEST(listening.end, "end");
        // value() gives an empty string for the index -1, so a dictation without results compares
        // equal to "".
        QTEST(listening.results.value(listening.results.size() - 1), "words");
        QVERIFY(!listening.results.contains(""));
    }

    void needsASoundServer()
    {
        Listening listening;
        QVERIFY(listening.waitForEnd());
        QCOMPARE(listening.end, "No microphone available.");
    }

    void listensToTheMicrophoneAndToNothingElse()
    {
        if (!VirtualMicrophone::isPossible())
            QSKIP("pulseaudio is not installed.");
        VirtualMicrophone microphone;
        // Without plugIn() the server has just the monitor of its loudspeaker, which must not pass
        // for a microphone.
        Listening toLoudspeaker;
        QVERIFY(toLoudspeaker.waitForEnd());
        QCOMPARE(toLoudspeaker.end, "No microphone available.");

        microphone.plugIn();
        Listening spoken;
        // It has not loaded its model yet.
        QTRY_VERIFY_WITH_TIMEOUT(microphone.isOpen(), 30'000);
        microphone.play(Recordings::goForward);
        QVERIFY(spoken.waitForEnd());
        QCOMPARE(spoken.end, "finished");
        const QString words = spoken.results.value(spoken.results.size() - 1);
        QVERIFY2(words.contains(QRegularExpression("\\bforward ten\\b")), qPrintable(words));
        QTRY_VERIFY(!microphone.isOpen());

        Listening stopped;
        QTRY_VERIFY_WITH_TIMEOUT(microphone.isOpen(), 30'000);
        stopped.work.stop();
        // Sooner than the helper would give up by itself.
        QTRY_VERIFY_WITH_TIMEOUT(!microphone.isOpen(), 3'000);

        Listening unplugged;
        QTRY_VERIFY_WITH_TIMEOUT(microphone.isOpen(), 30'000);
        microphone.unplug();
        QVERIFY(unplugged.waitForEnd());
        QCOMPARE(unplugged.end, "No microphone available.");
    }
};

QTEST_GUILESS_MAIN(InstalledSpeechTest)
#include "InstalledSpeechTest.moc"
