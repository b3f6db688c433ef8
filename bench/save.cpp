/*
 * Times saves of generated libraries of 1, 20 and 200 MB beside limit(), which seals and writes as
 * many bytes and does nothing else. A first save creates the sealed file, whose size tells limit()
 * how much to write. Then seven saves that wait for the disk take turns with limit(). Last come
 * 200 calls of saveSoon(), 5 ms apart, which show how long the caller is held.
 */
#include "bench/Figures.h"
#include "bench/GeneratedLibrary.h"
#include "engine/library/LibraryWriter.h"
#include "platform/Crypto.h"
#include "platform/FileReplacement.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QThread>

using Clock = std::chrono::steady_clock;

static const QByteArray key(32, 'k');

// What no program can avoid: sealing the bytes, writing them and waiting for the disk.
static double limit(const QString &file, const QByteArray &plain)
{
    const auto start = Clock::now();
    Crypto::Sealing sealing(key);
    FileReplacement replacement(file);
    constexpr qsizetype piece = 500'000;
    // min() shortens the last piece: 1,200,000 bytes go as 500,000, 500,000 and 200,000.
    for (qsizetype i = 0; i < plain.size(); i += piece)
        replacement.write(sealing.add(QByteArrayView(plain).sliced(i, std::min(piece, plain.size() - i))));
    replacement.commit();
    return millisecondsSince(start);
}

int main()
{
    // Not in memory, where nothing has to be waited for.
    const QTemporaryDir folder("bench-save-XXXXXX");
    for (const int megabytes : {1, 20, 200}) {
        const QByteArray name = "save " + QByteArray::number(megabytes) + " MB";
        const Vault vault{folder.filePath("library.sealed"), key};
        Library library = generatedLibrary(megabytes);
        LibraryWriter writer(vault);
        if (!writer.save(library))
            return 1;

        const QByteArray bytes(QFileInfo(vault.file).size(), 'x');
        std::vector<double> times, limits, shares;
        for (int i = 0; i < 7; ++i) {
            const auto start = Clock::now();
            // Another chat changes each round, so the library must have at least seven.
            library.threads[i].lines.last().text += "more";
            if (!writer.save(library))
                return 1;
            times.push_back(millisecondsSince(start));
            limits.push_back(limit(folder.filePath("limit"), bytes));
        }
        // A reply that streams in, with a save for each piece.
        for (int i = 0; i < 200; ++i) {
            const auto start = Clock::now();
            library.threads[0].lines.last().text += "more";
            writer.saveSoon(library);
            shares.push_back(millisecondsSince(start));
            QThread::msleep(5);
        }
        printFigure(
            (name + ", safe on disk").constData(), median(times), "ms", median(limits), atMost(1.5 * median(limits)));
        // The longest and not the median, since a single slow call is enough to drop a frame.
        printFigure((name + ", longest hold of the window").constData(), std::ranges::max(shares), "ms", frameTime,
            atMost(frameTime));
    }
}
