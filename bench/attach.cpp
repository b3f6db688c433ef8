// From pasting the screenshot of a terminal to its text, beside the `tesseract` command on the same picture. And what
// the list of sources costs while a reply streams into a chat of 2,000 lines.

#include "bench/Figures.h"
#include "bench/LongChat.h"
#include "tests/engine/attachments/wordsRight.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QProcess>

#include <sys/resource.h>

using Clock = std::chrono::steady_clock;

static constexpr int runCount = 5;

/// Of each run, in milliseconds.
struct Readings
{
    std::vector<double> untilThumbnail, untilText, processorTime;
    QString text;
};

static QByteArray contentOf(const QString &path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        qFatal("%s is missing.", qPrintable(path));
    return file.readAll();
}

static double timeOfChildren()
{
    rusage usage;
    getrusage(RUSAGE_CHILDREN, &usage);
    return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) * 1'000 +
           double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1'000;
}

static void paste(TestWindow &test, Readings &readings)
{
    Composer &composer = *test.workspace.composer();
    const double workBefore = timeOfChildren();
    const auto start = Clock::now();
    QTest::keyClick(test.window, Qt::Key_V, Qt::ControlModifier);
    if (!QTest::qWaitFor([&] { return !composer.attachments().value(0).thumbnail.isEmpty(); }, 10'000))
        qFatal("No thumbnail came.");
    readings.untilThumbnail.push_back(millisecondsSince(start));
    if (!QTest::qWaitFor([&] { return !composer.attachments().value(0).text.isEmpty(); }, 10'000))
        qFatal("No text came.");
    readings.untilText.push_back(millisecondsSince(start));
    readings.processorTime.push_back(timeOfChildren() - workBefore);
    readings.text = composer.attachments().first().text;
    composer.setAttachments({});
}

static void runTesseract(const QString &picture, Readings &readings)
{
    const double workBefore = timeOfChildren();
    const auto start = Clock::now();
    QProcess command;
    command.start("env", {"OMP_THREAD_LIMIT=1", "tesseract", picture, "-"});
    if (!command.waitForFinished() || command.exitCode() != 0)
        qFatal("The yardstick needs the package tesseract-ocr.");
    readings.untilText.push_back(millisecondsSince(start));
    readings.processorTime.push_back(timeOfChildren() - workBefore);
    readings.text = command.readAllStandardOutput();
}

static void measurePaste(TestWindow &test)
{
    const QString terminal = QT_TESTCASE_SOURCEDIR "/../tests/engine/attachments/pictures/terminal";
    auto *copied = new QMimeData;
    copied->setData("image/png", contentOf(terminal + ".png"));
    QGuiApplication::clipboard()->setMimeData(copied);

    Readings ours, theirs;
    for (int run = 0; run < runCount; ++run) {
        paste(test, ours);
        runTesseract(terminal + ".png", theirs);
    }
    const double yardstick = median(theirs.untilText);
    printFigure("attach, paste to thumbnail", median(ours.untilThumbnail), "ms", yardstick, atMost(300));
    printFigure("attach, paste to text", median(ours.untilText), "ms", yardstick, atMost(1.5 * yardstick));
    printFigure(
        "attach, the reader's processor time", median(ours.processorTime), "ms", median(theirs.processorTime), {});
    const QString written = contentOf(terminal + ".txt");
    const double theirShare = wordsRight(written, theirs.text);
    printFigure("attach, words right", wordsRight(written, ours.text), "%", theirShare, atLeast(theirShare));
}

// The thread's own work for one more reply.
static double streamInto(TestWindow &test, const QUuid &chat)
{
    LibraryState &library = *test.workspace.library();
    library.changeChat(chat)->lines.append(Line());
    const double start = workingTime();
    for (int piece = 1; piece <= 100; ++piece) {
        library.changeChat(chat)->lines.last().text += piece % 50 ? "owl " : "owl.\n\n";
        QTest::qWait(20);
    }
    return workingTime() - start;
}

// The chat has no link, so the list looks at every line.
static void measureSourceList(TestWindow &test, const QString &project)
{
    ThreadInfo chat = LongChat().chat;
    chat.lines.resize(2'000);
    chat.folder = QUrl::fromLocalFile(project);
    test.workspace.library()->change().threads = {chat};
    test.workspace.chats()->select(chat.id);
    test.workspace.turn()->begin(chat.id, "Writing response");
    QTest::qWait(500);

    std::vector<double> with, without;
    for (int run = 0; run < runCount; ++run) {
        without.push_back(streamInto(test, chat.id));
        const auto list = test.show("SourceList { width: 240 }", {{"workspace", QVariant::fromValue(&test.workspace)}});
        QTest::qWait(100);
        with.push_back(streamInto(test, chat.id));
    }
    // Two runs of the same differ by a twentieth.
    printFigure("attach, a streaming reply beside the source list", median(with), "ms", median(without),
        atMost(1.05 * median(without)));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const TestFolder home, project;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    QApplication application(argc, argv);
    TestWindow test;
    test.workspace.library()->loadSoon();
    if (!QTest::qWaitFor([&] { return test.workspace.library()->isOpen() && test.find("message")->hasActiveFocus(); }))
        qFatal("The program did not start.");
    measurePaste(test);
    measureSourceList(test, project.path());
}
