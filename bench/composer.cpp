// From a key to its picture, drawn by software: a draft of 10,000 characters, while a turn streams into a chat of 2,000
// replies and its banner is on show.

#include "bench/Figures.h"
#include "bench/LongChat.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"
#include "workspace/sending/Sending.h"

#include <QApplication>
#include <QSignalSpy>

using namespace std::chrono_literals;

static constexpr int keyCount = 300;
// No multiple of the time between two pieces of the reply, so that keys meet every phase of the stream.
static constexpr auto betweenKeys = 37ms;

static void wait(std::chrono::milliseconds time)
{
    QEventLoop loop;
    QTimer::singleShot(time, Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

static char keyAt(int index)
{
    return "the owl "[index % 8];
}

// A key counts from the moment at which it was due, because it waits for whatever the window is busy with.
static void measureKeys(TestWindow &test, const QByteArray &name, const QString &draft)
{
    test.workspace.composer()->prefill(draft);
    wait(300ms);
    std::vector<double> times, work;
    for (int i = 0; i < keyCount; ++i) {
        const auto due = std::chrono::steady_clock::now() + betweenKeys;
        wait(betweenKeys);
        const double start = workingTime();
        QSignalSpy frames(test.window, &QQuickWindow::frameSwapped);
        QTest::keyClick(test.window, keyAt(i));
        if (frames.isEmpty() && !frames.wait())
            qFatal("The key drew nothing.");
        times.push_back(millisecondsSince(due));
        work.push_back(workingTime() - start);
    }
    if (test.workspace.composer()->draft().size() != draft.size() + keyCount)
        qFatal("Keys were lost.");
    std::ranges::sort(times);
    printFigure(name + ", median", median(times), "ms", frameTime, atMost(8));
    printFigure(name + ", 95 %", times[keyCount * 95 / 100], "ms", frameTime, atMost(frameTime));
    printFigure(name + ", the thread's own work", median(work), "ms", frameTime, {});
}

// Without a turn, which saves by itself now and then.
static void countSaves(TestWindow &test)
{
    const auto saves = std::make_shared<int>(0);
    test.workspace.library()->addWhenSaving([saves](Library &) { ++*saves; });
    for (int i = 0; i < keyCount; ++i) {
        QTest::keyClick(test.window, keyAt(i));
        wait(1ms);
    }
    printFigure("composer, saves beside the keys pressed", *saves, "saves", keyCount, atMost(0));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QT_QPA_UPDATE_IDLE_TIME", "0");
    const TestFolder home, project;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    qputenv("XDG_DATA_HOME", home.path().toUtf8());
    QApplication application(argc, argv);
    TestWindow test;
    LibraryState &library = *test.workspace.library();
    library.loadSoon();
    if (!QTest::qWaitForWindowActive(test.window) || !QTest::qWaitFor([&] { return library.isOpen(); }))
        qFatal("The program did not start.");

    ThreadInfo chat = LongChat().chat;
    chat.folder = QUrl::fromLocalFile(project.path());
    chat.lines.append(Line());
    library.change().threads = {chat};
    test.workspace.chats()->select(chat.id);
    wait(500ms);
    countSaves(test);

    library.change().account = Account{.token = "t", .plan = "free"};
    test.services.http.answers["/ad"] = {200, {}, R"({"title": "Owls", "clickUrl": "https://ads.invalid"})"};
    emit test.workspace.sending()->launch().launched(chat.id, ChatModel::privateAI);
    test.workspace.turn()->begin(chat.id, "Writing response");
    if (!QTest::qWaitFor([&] { return test.find("bannerRow"); }))
        qFatal("There is no banner.");
    QTimer stream;
    QObject::connect(&stream, &QTimer::timeout, [&, count = 0]() mutable {
        library.changeChat(chat.id)->lines.last().text += ++count % 100 ? "owl " : "owl.\n\n";
    });
    stream.start(20ms);
    const QString sentence = "The owls of the park sleep by day, and hunt at night among the old oaks and barns. ";
    measureKeys(test, "composer, a key in 10,000 characters", (sentence.repeated(3) + '\n').repeated(40));
    measureKeys(test, "composer, a key in one paragraph of 10,000 characters", sentence.repeated(121));
}
