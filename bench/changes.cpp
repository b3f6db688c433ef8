// What the Changes tab costs in a repository of 20,000 files, beside git alone, drawn by software.

#include "bench/LargeRepository.h"
#include "bench/LongestHold.h"
#include "bench/TimedTask.h"
#include "bench/timeToPicture.h"
#include "tests/resultOf.h"
#include "tests/TestWindow.h"
#include "workspace/changes/ChangesTabState.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"

#include <QApplication>

using namespace Qt::StringLiterals;

static void await(QSignalSpy &&signal)
{
    if (!signal.wait(60'000))
        qFatal("%s did not come.", signal.signal().constData());
}

static void measureInspection(const LargeRepository &repository)
{
    const GitChanges::Inspection inspection{.folder = repository.path(), .review = true};
    const FileSummary summary = resultOf(GitChanges::inspect(inspection));
    if (summary.files.size() != 500 || summary.refs.size() != 2'000)
        qFatal("The inspection has missed something.");
    std::vector<double> ours, alone;
    for (int run = 0; run < 9; ++run) {
        alone.push_back(timeOfGit(repository, {"diff", "--no-renames", "--numstat", "-z", "HEAD", "--", "."}) +
                        timeOfGit(repository, {"ls-files", "-z", "--others", "--exclude-standard"}));
        ours.push_back(TimedTask(GitChanges::inspect(inspection)).time);
    }
    printFigure("changes: one inspection", median(ours), "ms", median(alone), atMost(1.5 * median(alone)));
}

static void choose(TestWindow &test, ChangesTabState &changes, const QString &path)
{
    changes.review().setSelection(path);
    await({changes.diff(), &ShownChange::changed});
    await({test.window, &QQuickWindow::frameSwapped});
    if (!test.find("patch"))
        qFatal("%s is not shown.", qPrintable(path));
}

static void measureChoosing(TestWindow &test, ChangesTabState &changes, const LargeRepository &repository)
{
    std::vector<double> ours, alone;
    for (int file = 1; file <= 15; ++file) {
        const QString path = changes.summary().files[file].id;
        alone.push_back(timeOfGit(repository, {"diff", "HEAD", "--", path}));
        const auto start = std::chrono::steady_clock::now();
        choose(test, changes, path);
        ours.push_back(millisecondsSince(start));
        QTest::qWait(50);
    }
    printFigure(
        "changes: from choosing a file to its diff", median(ours), "ms", median(alone), atMost(median(alone) + 50));
}

static void measureTree(TestWindow &test)
{
    const auto print = [&](const char *name, const std::function<void(int)> &step) {
        printSteps(test.window, name, step);
    };
    test.press("fileFilter");
    // Each key changes which files match: all, a tenth, a hundredth, and back.
    const Qt::Key keys[] = {Qt::Key_1, Qt::Key_6, Qt::Key_Backspace, Qt::Key_Backspace};
    print("changes: a key in the filter of 5,000", [&](int i) { QTest::keyClick(test.window, keys[i % 4]); });
    QTest::keyClick(test.window, Qt::Key_Escape);

    QQuickItem *list = test.find("treeRows");
    QMetaObject::invokeMethod(list, "positionViewAtBeginning");
    for (const char *folder : {"src/part000", "src"}) {
        print("changes: folding "_ba + folder,
            [&](int) { QMetaObject::invokeMethod(test.find("folder "_ba + folder), "clicked"); });
    }
    print("changes: a notch of the wheel in the tree", [&](int) { test.scroll("treeRows", 1); });
    print("changes: a page of the tree",
        [&](int) { list->setProperty("contentY", list->property("contentY").toReal() + list->height()); });
}

static void measureMenu(TestWindow &test, const char *name, const QString &button)
{
    std::vector<double> times;
    for (int run = 0; run < 5; ++run) {
        times.push_back(timeToPicture(test.window, [&] { QMetaObject::invokeMethod(test.find(button), "clicked"); }));
        QTest::keyClick(test.window, Qt::Key_Escape);
        QTest::qWait(200);
    }
    printFigure(name, median(times), "ms", frameTime, atMost(100));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const QApplication application(argc, argv);
    const GitHome home;
    const LargeRepository repository;
    measureInspection(repository);

    TestWindow test;
    const ThreadInfo chat{.folder = QUrl::fromLocalFile(repository.path())};
    test.workspace.library()->change().threads = {chat};
    test.workspace.chats()->select(chat.id, false);
    test.workspace.pane()->openChangesTab();
    ChangesTabState &changes = *test.find("changesTab")->findChild<ChangesTabState *>();
    await({&changes, &LiveSummary::reloaded});
    QTest::qWait(1'000);
    measureChoosing(test, changes, repository);

    repository.write("bundle.js", QByteArray("f(1);").repeated(1'000'000));
    repository.sh("git add bundle.js; git commit -qm Bundle; sed -i s/1/2/ bundle.js;"
                  "git ls-files src | sed -n '1~4p' | xargs sed -i '30s/compute/computeAgain/'");
    test.workspace.pane()->tab()->reloadContent();
    await({&changes, &LiveSummary::summaryChanged});
    QTest::qWait(1'000);
    measureTree(test);
    measureMenu(test, "changes: opening the menu of 2,000 comparisons", "comparison");
    measureMenu(test, "changes: opening the jump menu of 5,000 files", "jumpToFile");

    const LongestHold hold;
    choose(test, changes, "bundle.js");
    QTest::qWait(200);
    printFigure("changes: the longest frame for one line of 5 MB", hold.value(), "ms", frameTime, atMost(50));
}
