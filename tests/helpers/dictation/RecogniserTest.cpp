/*
 * Feeds recorded speech and silence to a Recogniser and checks its words and when it considers
 * itself finished. hear() takes sound in pieces of any length used here, words() can be read
 * between them, and isFinished() turns true after a long enough silence. Time is measured by the
 * sound handed over, not by a clock, so ten seconds of silence need no ten seconds of waiting.
 * Each test starts with a new Recogniser.
 */
#include "helpers/dictation/Recogniser.h"
#include "tests/helpers/dictation/Recordings.h"

#include <QRegularExpression>
#include <QTest>

using namespace Recordings;
using namespace std::chrono_literals;

class RecogniserTest : public QObject
{
    Q_OBJECT

private:
    static bool understands(const Recogniser &recogniser, const QString &pattern)
    {
        return QString::fromStdString(recogniser.words()).contains(QRegularExpression(pattern));
    }

private slots:
    void understandsWordsWhileTheyAreSpoken()
    {
        Recogniser recogniser;
        const Sound sound = soundOf(goForward);
        const std::size_t half = sound.size() / 2;
        recogniser.hear(std::span(sound).first(half));
        // The lookahead makes sure that the end of the sentence is not there yet after half of the
        // recording.
        QVERIFY2(understands(recogniser, "^go forward\\b(?!.*meters)"), recogniser.words().c_str());
        recogniser.hear(std::span(sound).subspan(half));
        // Accepts any single word after "ten", so the test does not depend on how "meters" is
        // understood.
        QVERIFY2(understands(recogniser, "^go forward ten \\w+$"), recogniser.words().c_str());
    }

    // In one piece, like what is recorded while the model loads.
    void goesOnAfterAShortPauseAndEndsAfterALongOne()
    {
        Sound sound;
        for (const Sound &piece : {soundOf(goForward), silence(1s), soundOf(goSomewhere), silence(1s)})
            sound.insert(sound.end(), piece.begin(), piece.end());
        Recogniser recogniser;
        recogniser.hear(sound);
        QVERIFY2(
            understands(recogniser, "^go forward ten \\w+ go somewhere .* something$"), recogniser.words().c_str());
        // The second of silence at the end is as long as the pause in the middle, which must not
        // end the dictation either.
        QVERIFY(!recogniser.isFinished());

        const std::string words = recogniser.words();
        // Together with the second before, this makes three seconds of silence after the last
        // word.
        recogniser.hear(silence(2s));
        QVERIFY(recogniser.isFinished());
        // Sound that arrives after the end is ignored, so the words stay as they were.
        recogniser.hear(soundOf(goForward));
        QCOMPARE(recogniser.words(), words);
    }

    // Untuned, it understands "addie married".
    void tunesItselfToTheVoice()
    {
        Recogniser recogniser;
        recogniser.hear(soundOf(folder + "librivox/sense_and_sensibility_01_austen_64kb-0920.wav"));
        QVERIFY2(understands(recogniser, "^had he married"), recogniser.words().c_str());
    }

    void waitsTenSecondsForTheFirstWord()
    {
        Recogniser recogniser;
        recogniser.hear(silence(9'500ms));
        QVERIFY(!recogniser.isFinished());
        // Makes exactly ten seconds in two pieces, so the wait has to add up across calls.
        recogniser.hear(silence(500ms));
        QVERIFY(recogniser.isFinished());
        QVERIFY(recogniser.words().empty());
    }

    void letsALateSpeakerFinish()
    {
        Recogniser recogniser;
        // Speech starts one second before the limit. From then on the wait for a first word must
        // no longer cut it off.
        recogniser.hear(silence(9s));
        recogniser.hear(soundOf(goSomewhere));
        QVERIFY2(understands(recogniser, "^go somewhere .* something$"), recogniser.words().c_str());
    }
};

QTEST_GUILESS_MAIN(RecogniserTest)
#include "RecogniserTest.moc"
