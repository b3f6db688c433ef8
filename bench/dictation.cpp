// Ten recordings of real speech, each through a new recogniser: how many words are wrong, and the processor time beside
// the length of the sound.

#include "bench/Figures.h"
#include "helpers/dictation/Recogniser.h"
#include "tests/helpers/dictation/Recordings.h"

#include <QRegularExpression>

#include <numeric>

// Compares what a recogniser understands with the words that were really said. The transcriptions
// of two sets become recordings with a path and a list of words, and each sound goes through a
// recogniser of its own. Errors, words and times are summed over both sets before anything is
// divided, so a long recording weighs more than a short one.
struct Recording
{
    QString path;
    QStringList words;
};

// Each line reads "<s> the words </s> (name)".
static QList<Recording> recordingsOf(const QString &set, const QString &transcription)
{
    const QString folder = Recordings::folder + set + '/';
    const QString lines = Recordings::contentOf(folder + transcription);
    QList<Recording> recordings;
    // A line "<s> go forward </s> (x)" gives x.wav and the words "go" and "forward". Skipping
    // empty parts drops the spaces beside the marks.
    for (const QRegularExpressionMatch &line : QRegularExpression(R"(<s>(.*)</s> \((.*)\))").globalMatch(lines))
        recordings.append({folder + line.captured(2) + ".wav", line.captured(1).split(' ', Qt::SkipEmptyParts)});
    return recordings;
}

// The fewest words to replace, add or remove.
static qsizetype wordsWrong(const QStringList &said, const QStringList &understood)
{
    // Entry i is the cost of turning the words said so far into the first i understood. With
    // nothing said yet, that is i added words.
    QList<qsizetype> row(understood.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (const QString &word : said) {
        QList<qsizetype> next{row.first() + 1};
        // The three candidates replace or keep a word, leave out a said one, or add one. For "go
        // forward" heard as "go four word", the rows are 0 1 2 3, then 1 0 1 2, then 2 1 1 2, so
        // two words are wrong.
        for (qsizetype index = 0; index < understood.size(); ++index)
            next.append(std::min({row[index] + (word != understood[index]), row[index + 1] + 1, next.last() + 1}));
        row = next;
    }
    return row.last();
}

int main()
{
    using namespace std::chrono_literals;
    double saidCount = 0, wrongCount = 0, seconds = 0, work = 0;
    for (const Recording &recording :
        recordingsOf("librivox", "transcription") + recordingsOf("cards", "cards.transcription")) {
        const Sound sound = Recordings::soundOf(recording.path);
        const double start = workingTime();
        // Made after the clock is read, so that loading counts.
        Recogniser recogniser;
        recogniser.hear(sound);
        recogniser.hear(Recordings::silence(3s));
        work += (workingTime() - start) / 1'000;
        seconds += double(sound.size()) / sampleRate;
        saidCount += double(recording.words.size());
        const QStringList understood = QString::fromStdString(recogniser.words()).split(' ', Qt::SkipEmptyParts);
        wrongCount += double(wordsWrong(recording.words, understood));
    }
    // Added words count too, so this can pass 100%.
    printFigure("dictation, words wrong", 100 * wrongCount / saidCount, "%", 100, atMost(30));
    printFigure("dictation, processor time with loading", work, "s", seconds, atMost(seconds));
}
