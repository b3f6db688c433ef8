// From Return to the card of a typed commit and of a typed deployment, in the real window, drawn by software.

#include "bench/LargeRepository.h"
#include "bench/LongestHold.h"
#include "bench/memory.h"
#include "tests/TestWindow.h"
#include "workspace/tools/Tools.h"

#include <QApplication>
#include <QSignalSpy>

static constexpr int runs = 5;
static constexpr int siteFiles = 5'000;

// The median of wall-clock times, so waiting for other processes and the disk counts as well.
static double timeOf(const std::function<void()> &work)
{
    std::vector<double> times;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(millisecondsSince(start));
    }
    return median(times);
}

static void waitForFrame(TestWindow &test)
{
    // The spy is made here, so a frame drawn earlier doesn't count.
    if (!QSignalSpy(test.window, &QQuickWindow::frameSwapped).wait())
        qFatal("Nothing was drawn.");
}

// Leaves the last card open.
static double timeToCard(TestWindow &test, const QString &phrase, qsizetype fileCount)
{
    ToolPrompts *prompts = test.workspace.tools()->prompts();
    std::vector<double> times;
    for (int run = 0; run < runs; ++run) {
        // Takes away the card of the run before, or the one that an earlier measurement left open.
        test.workspace.turn()->stop();
        test.workspace.composer()->prefill(phrase);
        QTest::qWait(400);
        const auto start = std::chrono::steady_clock::now();
        QTest::keyClick(test.window, Qt::Key_Return);
        // The result of the wait is dropped, because the check after it decides: there must be a
        // card, and it must have the expected number of files.
        QSignalSpy(prompts, &ToolPrompts::toolPromptChanged).wait(30'000);
        if (!prompts->toolPrompt() || prompts->toolPrompt()->files().size() != fileCount)
            qFatal("The card did not come.");
        // The time runs until the card has been drawn, not just until it is there.
        waitForFrame(test);
        times.push_back(millisecondsSince(start));
    }
    return median(times);
}

static void measureCommit(TestWindow &test, const TestRepository &project)
{
    // The least work for such a card: listing the changed files and hashing them. cut drops the
    // two status letters and the space, so " M a.cpp" becomes "a.cpp".
    const double yardstick = timeOf([&] { project.sh("git status --porcelain | cut -c4- | xargs sha256sum"); });
    // Starts after the yardstick, which blocks this thread and would otherwise be the longest
    // hold.
    const LongestHold hold;
    const double time = timeToCard(test, "commit the changes", 500);
    printFigure("shipping, to the card of a commit", time, "ms", yardstick, atMost(yardstick + 100));
    printFigure("shipping, longest hold meanwhile", hold.value(), "ms", frameTime, atMost(frameTime));
}

static void measureRelease(TestWindow &test, const TestRepository &project)
{
    QStringList files;
    for (int file = 0; file < siteFiles; ++file) {
        // A hundred files to a folder: file 4321 becomes dist/43/4321.js. Each has 18,000 bytes,
        // 90 MB together.
        const QString path = file == 0 ? "dist/index.html" : QString("dist/%1/%2.js").arg(file / 100).arg(file);
        files += project.write(path, QByteArray(90'000'000 / siteFiles, 'a'));
    }
    project.write(".vercel/project.json", R"({"projectId": "prj_1", "orgId": "team_1"})");

    const double memoryBefore = megabytesHeld();
    const LongestHold hold;
    const double time = timeToCard(test, "deploy to Vercel preview", siteFiles);
    QTest::qWait(600);
    test.press("disclose Review 5000 files");
    QTest::qWait(400);
    // Fifty notches, about one for each frame, so that rows of the long list are built while it
    // moves.
    for (int notch = 0; notch < 50; ++notch) {
        test.scroll("files", 1);
        QTest::qWait(16);
    }
    // Read before the turn is stopped, so the hold covers the card and its unfolded files, but not
    // their closing.
    const double longest = hold.value();
    test.workspace.turn()->stop();
    QTest::qWait(400);
    // Measured after the turn has stopped and had time to clear up, so it shows what stays behind.
    // The limit is a tenth of the 90 MB of files.
    printFigure("shipping, memory kept of a release", megabytesHeld() - memoryBefore, "MB", 90, atMost(9));

    // Keeps the contents of the files in memory together, so it must come after the memory has
    // been measured.
    const double yardstick = timeOf([&] {
        QByteArrayList contents;
        for (const QString &path : files) {
            if (QFile file(path); file.open(QFile::ReadOnly))
                contents += file.readAll();
        }
    });
    printFigure("shipping, to the card of a release", time, "ms", yardstick, atMost(2 * yardstick));
    printFigure("shipping, longest hold, its files unfolded too", longest, "ms", frameTime, atMost(frameTime));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QT_QPA_UPDATE_IDLE_TIME", "0");
    const GitHome home;
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    QApplication application(argc, argv);
    const LargeRepository project;
    TestWindow test;
    test.workspace.library()->loadSoon();
    // loadSoon() returns before the library is open, and the project is set only once it is.
    if (!QTest::qWaitForWindowActive(test.window) ||
        !QTest::qWaitFor([&] { return test.workspace.library()->isOpen(); }))
        qFatal("The program did not start.");
    test.workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));

    // The commit comes first, since its card must show 500 files and the release writes 5,000 more
    // into the same project.
    measureCommit(test, project);
    measureRelease(test, project);
}
