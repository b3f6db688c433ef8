// What the sidebar and the search cost with 5,000 chats of 20 million characters, drawn by software.

#include "bench/Figures.h"
#include "bench/GeneratedLibrary.h"
#include "bench/timeToPicture.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"
#include "workspace/transcript/Transcript.h"

#include <QApplication>

static void measureList(TestWindow &test)
{
    const auto print = [&](const char *name, const std::function<void(int)> &step) {
        printSteps(test.window, name, step);
    };
    // A copy, so that the steps below don't depend on an entry of the library that they change.
    const ThreadInfo chat = *test.workspace.library()->currentChat();
    QQuickItem *list = test.find("chatList");
    // Sets the position directly, so each step is a jump of 72 pixels without the wheel's own
    // handling. The pages then go back up.
    print("sidebar: a notch of the wheel",
        [&](int) { list->setProperty("contentY", list->property("contentY").toReal() + 72); });
    print("sidebar: a page", [&](int) { list->setProperty("contentY", list->property("contentY").toReal() - 700); });
    // The list has been scrolled away, so the current chat is brought back into view before it is
    // pinned.
    QMetaObject::invokeMethod(list, "showCurrentChat");
    print("sidebar: pinning", [&](int) { test.workspace.chats()->pin(chat.id); });
    print("sidebar: folding a project", [&](int) { test.workspace.projects()->sidebar()->toggleProject(chat.folder); });
    // Set only now, so that the pinning before it is measured in the usual order and the next one
    // with sorting by name.
    test.workspace.preferences()->setAlphabeticalChats(true);
    print("sidebar: pinning while sorted by name", [&](int) { test.workspace.chats()->pin(chat.id); });
}

// Types the query key by key. For each key it notes the picture after the key, the picture with
// the results, and the whole way from the key to the latter.
static void measureSearch(TestWindow &test, const char *name, const QByteArray &query)
{
    QSignalSpy answers(test.workspace.transcript()->search(), &ChatSearch::selected);
    std::vector<double> keys, results, shown;
    for (const char key : query) {
        const auto start = std::chrono::steady_clock::now();
        // Forgets the answers to earlier keys, so that the wait below is for this one.
        answers.clear();
        keys.push_back(timeToPicture(test.window, [&] { QTest::keyClick(test.window, key); }));
        shown.push_back(timeToPicture(test.window, [&] {
            // The answer may have come while the key was being drawn, and wait() would not see it
            // any more.
            if (answers.isEmpty() && !answers.wait())
                qFatal("The search did not answer.");
            // Asks for a frame even if the results look the same as before, as otherwise there
            // might be no picture to wait for.
            test.window->update();
        }));
        results.push_back(millisecondsSince(start));
    }
    const QByteArray subject = QByteArray("search, ") + name;
    printFigure(subject + ": a key", median(keys), "ms", frameTime, atMost(8));
    printFigure(subject + ": drawing its results", median(shown), "ms", frameTime, atMost(frameTime));
    printFigure(subject + ": from a key to its results", median(results), "ms", frameTime, atMost(200));
    // Printed apart, because a median would hide a slow first key.
    printFigure(subject + ": the same for the first key", results.front(), "ms", frameTime, atMost(200));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const QApplication application(argc, argv);
    TestWindow test;
    test.workspace.library()->change() = libraryOfManyChats(10);
    QTest::qWait(500);
    measureList(test);

    // The first key follows the opening at once, so it waits for the folding.
    for (const auto &[name, query] : {std::pair{"no hit", "zebrafinch"}, std::pair{"hits in most chats", "GROSSER"}}) {
        const double opening = timeToPicture(test.window, [&] { test.workspace.window()->setSearchOpen(true); });
        // Without a limit: this figure is only printed.
        printFigure("search: opening the sheet", opening, "ms", frameTime, std::nullopt);
        measureSearch(test, name, query);
        // Closed again, so that the second query also starts with an opening and an empty wait is
        // not shared between them.
        test.workspace.window()->setSearchOpen(false);
        QTest::qWait(200);
    }
}
