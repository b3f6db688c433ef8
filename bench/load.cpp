/*
 * Saves generated libraries of 1, 20 and 200 MB to a sealed file and measures how fast each is
 * loaded again, as the median of five loads.
 */
#include "bench/Figures.h"
#include "bench/GeneratedLibrary.h"
#include "engine/library/LibraryWriter.h"

#include <QFileInfo>
#include <QTemporaryDir>

using Clock = std::chrono::steady_clock;

// The yardstick is the speed that the program promises.
int main()
{
    const QTemporaryDir folder("bench-load-XXXXXX");
    for (const int megabytes : {1, 20, 200}) {
        const Vault vault{folder.filePath("library.sealed"), QByteArray(32, 'k')};
        if (!LibraryWriter(vault).save(generatedLibrary(megabytes)))
            return 1;
        std::vector<double> speeds;
        for (int i = 0; i < 5; ++i) {
            const auto start = Clock::now();
            const Library library = vault.load();
            // Bytes divided by 1,000 and by milliseconds give MB/s: 200,000,000 bytes in 1,000 ms
            // are 200. The size is that of the sealed file.
            speeds.push_back(double(QFileInfo(vault.file).size()) / 1000 / millisecondsSince(start));
        }
        const QByteArray name = "load " + QByteArray::number(megabytes) + " MB";
        printFigure(name.constData(), median(speeds), "MB/s", 100, atLeast(100));
    }
}
