// A chat of 2,000 replies in the real window, drawn by software: opening it beside a web page with the same content,
// and scrolling and streaming beside a frame.

#include "workspace/transcript/Transcript.h"
#include "bench/Figures.h"
#include "bench/LongChat.h"
#include "bench/memory.h"
#include "bench/timeToPicture.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "ui/transcript/ReadingPosition.h"
#include "workspace/chats/Chats.h"

#include <QApplication>
#include <QProcess>

#include <cmath>

namespace {
struct Opening
{
    double milliseconds = NAN;
    double megabytes = NAN;
};

/// The window on a short chat, with the long one in its library.
class Reader : public TestWindow
{
public:
    Reader()
    {
        const ThreadInfo first{.folder = QUrl::fromLocalFile(m_project.path()), .lines = {{.text = "Owls"}}};
        workspace.library()->change().threads = {first};
        workspace.chats()->select(first.id);
        QTest::qWait(500);
    }

    Opening openLongChat()
    {
        // The text counts as added, as it does for the page.
        const double before = megabytesHeld();
        ThreadInfo chat = LongChat().chat;
        chat.folder = QUrl::fromLocalFile(m_project.path());
        workspace.library()->change().threads.append(chat);
        QTest::qWait(100);

        const auto start = std::chrono::steady_clock::now();
        timeToPicture(window, [&] { workspace.chats()->select(chat.id); });
        const double time = millisecondsSince(start);
        if (position().shareAbove() < 0.99)
            qFatal("The first picture is not that of the end.");
        QTest::qWait(500);
        return {time, megabytesHeld() - before};
    }

    ReadingPosition &position() { return *qobject_cast<ReadingPosition *>(find("readingPosition")); }

private:
    TestFolder m_project;
};
}

// Each time in a new process, in which nothing of such a chat has been shown before.
static Opening openingOf(const QString &program, const QStringList &arguments)
{
    std::vector<double> times, sizes;
    for (int run = 0; run < 5; ++run) {
        QProcess process;
        process.start(program, arguments);
        if (!process.waitForFinished(120'000) || process.exitCode() != 0)
            return {};
        const QByteArrayList figures = process.readAllStandardOutput().simplified().split(' ');
        times.push_back(figures.value(0).toDouble());
        sizes.push_back(figures.value(1).toDouble());
    }
    return {median(times), median(sizes)};
}

static void printFrames(const QByteArray &name, std::vector<double> times)
{
    std::ranges::sort(times);
    printFigure(name + ", median", median(times), "ms", frameTime, atMost(8));
    printFigure(name + ", 95 %", times[times.size() * 95 / 100], "ms", frameTime, atMost(frameTime));
}

static void measureScrolling(Reader &reader, const QByteArray &name, const std::function<void(int)> &move)
{
    std::vector<double> times;
    for (int frame = 0; frame < 300; ++frame)
        times.push_back(timeToPicture(reader.window, [&] { move(frame); }));
    printFrames("transcript, " + name, times);
}

// Each pixel of the bar is several screens, so no row of one frame is in the next.
static void measureDragging(Reader &reader)
{
    const QQuickItem *bar = reader.find("transcriptBar");
    const QPoint grip = bar->mapToScene({bar->width() / 2, bar->height() - 30}).toPoint();
    QTest::mousePress(reader.window, Qt::LeftButton, {}, grip);
    const double start = reader.position().shareAbove();
    measureScrolling(
        reader, "dragging the bar", [&](int frame) { QTest::mouseMove(reader.window, grip - QPoint(0, frame + 1)); });
    if (reader.position().shareAbove() > start - 0.3)
        qFatal("The transcript has not followed the bar.");
    QTest::mouseRelease(reader.window, Qt::LeftButton, {}, grip);
}

// Most pieces wait for the next update of the rows. Each update is measured with all work since the frame before it.
static void measureStreaming(Reader &reader, const QByteArray &name, const QString &start, const QString &piece)
{
    LibraryState &library = *reader.workspace.library();
    const QUuid chat = library.content().current;
    library.changeChat(chat)->lines.append(Line{.text = start});
    reader.workspace.turn()->begin(chat, "Writing response");
    reader.position().jumpToLatest();
    QTest::qWait(300);

    std::vector<double> times;
    double last = workingTime();
    bool isUpdated = false;
    QTimer pieces;
    QObject::connect(&pieces, &QTimer::timeout, [&] { library.changeChat(chat)->lines.last().text += piece; });
    QObject::connect(reader.workspace.transcript()->rows()->model(), &QAbstractItemModel::dataChanged, &pieces,
        [&] { isUpdated = true; });
    QObject::connect(reader.window, &QQuickWindow::frameSwapped, &pieces, [&] {
        if (std::exchange(isUpdated, false))
            times.push_back(workingTime() - last);
        last = workingTime();
    });
    pieces.start(20);
    QEventLoop loop;
    QTimer::singleShot(4'000, &loop, &QEventLoop::quit);
    loop.exec();
    printFrames("transcript, 50 pieces a second into " + name, times);
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QT_QPA_UPDATE_IDLE_TIME", "0");
    const TestFolder home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    QApplication application(argc, argv);
    if (application.arguments().contains("open")) {
        const Opening opening = Reader().openLongChat();
        std::printf("%f %f\n", opening.milliseconds, opening.megabytes);
        return 0;
    }

    const Opening ours = openingOf(application.applicationFilePath(), {"open"});
    const Opening page = openingOf(application.applicationFilePath() + "Page", {});
    printFigure("transcript, first picture of 2,000 replies, beside a web page", ours.milliseconds, "ms",
        page.milliseconds, atMost(200));
    printFigure("transcript, memory added, beside a web page", ours.megabytes, "MB", page.megabytes, atMost(100));

    Reader reader;
    reader.openLongChat();
    measureScrolling(reader, "a notch of the wheel", [&](int) { reader.position().scrollBy(-72); });
    measureDragging(reader);
    measureStreaming(reader, "a paragraph of 5,000 characters", QString("The owls read. ").repeated(334), "owl ");
    measureStreaming(reader, "code of 2,000 lines", "```\n" + QString("owls.read(page);\n").repeated(2'000), "owl;\n");
    const QString row = "\n| Tawny owl | `strix` | **the old oak** | seen on most evenings, and heard all night |";
    measureStreaming(reader, "a table of 100 rows", "|Owl|Genus|Place|Notes|\n|-|-|-|-|" + row.repeated(100), row);
    measureStreaming(
        reader, "a reply of 1 MB", (QString("The owls read. ").repeated(20) + '\n').repeated(3'300), "owl ");
}
