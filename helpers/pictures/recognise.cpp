#include "recognise.h"

#include "engine/attachments/ReaderProtocol.h"
#include "Strip.h"

#include <QThread>

#include <algorithm>
#include <atomic>
#include <numeric>
#include <tesseract/baseapi.h>
#include <thread>

// Real text has 80 to 95, and what is seen in a photo about 25.
static constexpr double leastConfidence = 50;
static constexpr int mostThreads = 4;

// False when the language's data is missing. Strips are taken in their order, so those left unread are the last ones.
static bool readEnough(std::vector<Strip> &strips)
{
    std::atomic<size_t> next = 0;
    std::atomic<qsizetype> characterCount = 0;
    const auto work = [&] {
        tesseract::TessBaseAPI reader;
        if (reader.Init(nullptr, "eng", tesseract::OEM_LSTM_ONLY) != 0)
            return;
        // It would read each doubtful line a second time, inverted.
        reader.SetVariable("tessedit_do_invert", "0");
        while (characterCount < ReaderProtocol::mostCharacters) {
            const size_t index = next++;
            if (index >= strips.size())
                return;
            strips[index].read(reader);
            characterCount += strips[index].text.size();
        }
    };
    std::vector<std::thread> threads;
    while (std::ssize(threads) < std::min({mostThreads, QThread::idealThreadCount(), int(strips.size())}))
        threads.emplace_back(work);
    std::ranges::for_each(threads, &std::thread::join);
    return next > 0 || strips.empty();
}

std::optional<QString> recognise(const QImage &ink)
{
    std::vector<Strip> strips = Strip::of(ink);
    if (!readEnough(strips))
        return std::nullopt;

    QStringList texts;
    double confidenceSum = 0, wordCount = 0;
    for (const Strip &strip : strips) {
        if (!strip.text.isEmpty())
            texts.append(strip.text);
        confidenceSum += std::reduce(strip.confidences.begin(), strip.confidences.end());
        wordCount += double(strip.confidences.size());
    }
    return confidenceSum >= leastConfidence * wordCount ? texts.join(u'\n') : QString();
}
