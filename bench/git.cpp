// What the Git panel and the credential scan cost beside git alone, drawn by software.

#include "workspace/git/Git.h"
#include "bench/LargeRepository.h"
#include "bench/TimedTask.h"
#include "bench/timeToPicture.h"
#include "tests/resultOf.h"
#include "tests/TestWindow.h"

#include <QApplication>

// Sets the Git panel and the credential scan beside plain git commands on the same kind of
// repository. The panel is timed from an action to a frame that shows a patch, in one window that
// all panel measurements share. Reading and opening use a large repository, staging uses two equal
// ones that are reset before each run, and the scan has a history of its own. These arguments are
// the git status that serves as yardstick for the snapshot and as part of the one for opening.
static const QStringList status{
    "--no-optional-locks", "status", "--porcelain=v2", "--branch", "--no-renames", "--untracked-files=all", "-z"};

// The two are measured in turn, so that a busy moment of the machine hits both.
static std::pair<double, double> medians(
    int runs, const std::function<double()> &ours, const std::function<double()> &git)
{
    std::vector<double> ourTimes, gitTimes;
    for (int run = 0; run < runs; ++run) {
        ourTimes.push_back(ours());
        gitTimes.push_back(git());
    }
    return {median(ourTimes), median(gitTimes)};
}

// Times an action until a frame is swapped while the panel is idle and has a patch to show. The
// check runs at the swap itself, so a state that was reached but not yet drawn doesn't count. A
// failure of the panel ends the run instead of leaving it to wait.
static double timeToPatch(TestWindow &test, const std::function<void()> &act)
{
    GitPanelState &panel = *test.workspace.git()->panel();
    bool isDrawn = false;
    // Ends the connection when the function returns, because the lambda refers to locals.
    const QObject context;
    QObject::connect(test.window, &QQuickWindow::frameSwapped, &context,
        [&] { isDrawn = !panel.isBusy() && !panel.review()->patch()->text().isEmpty(); });
    return timeUntil(act, [&] {
        if (!panel.failure().isEmpty())
            qFatal("%s", qPrintable(panel.failure()));
        return isDrawn;
    });
}

// Closes the panel and sets the folder before the clock starts, so that only the command and what
// follows it are timed.
static double timeToOpen(TestWindow &test, const TestFolder &project)
{
    test.workspace.window()->setGitOpen(false);
    test.workspace.project()->setFolder(QUrl::fromLocalFile(project.path()));
    QTest::qWait(300);
    return timeToPatch(test, [&] { test.workspace.git()->showGit(); });
}

static void measureReading(TestWindow &test)
{
    const LargeRepository project;
    const GitRepository repository(project.path());
    const auto snapshot = [&] {
        const TimedTask read(repository.snapshot());
        if (!read.hasEnded)
            qFatal("%s", qPrintable(read.problem));
        return read.time;
    };
    const auto [read, alone] = medians(15, snapshot, [&] { return timeOfGit(project, status); });
    printFigure("git: snapshot", read, "ms", alone, atMost(1.5 * alone));

    // Must come before the repeated runs, because only the first opening meets a repository that
    // the panel has not shown yet. It is a single sample, not a median.
    const double first = timeToOpen(test, project);
    // The yardstick adds the two things that the panel shows: the status for the list and the diff
    // of one file for the patch.
    const auto [opening, commands] = medians(
        9, [&] { return timeToOpen(test, project); },
        [&] { return timeOfGit(project, status) + timeOfGit(project, {"diff", "--", "src/part000/file000.js"}); });
    printFigure("git: from the command to the list and a patch", opening, "ms", commands, atMost(commands + 100));
    printFigure("git: the same for the first time", first, "ms", commands, atMost(commands + 100));

    std::vector<double> menus;
    for (int run = 0; run < 9; ++run) {
        double time = 0;
        // The menu and then its submenu are opened, and the times of both pictures are added up.
        for (const char *name : {"branchMenu", "Track remote branch"})
            time += timeToPicture(test.window, [&] { QMetaObject::invokeMethod(test.find(name), "clicked"); });
        if (!test.find("choose origin/feature-0001"))
            qFatal("The menu did not open.");
        menus.push_back(time);
        // One Escape for each of the two menus, so that the next run starts with both closed.
        QTest::keyClick(test.window, Qt::Key_Escape);
        QTest::keyClick(test.window, Qt::Key_Escape);
        QTest::qWait(50);
    }
    printFigure(
        "git: opening the branch menu and its 2,000 remote branches", median(menus), "ms", frameTime, atMost(100));
}

static void measureStaging(TestWindow &test)
{
    // Staging changes a repository, so the panel and git each get their own, with the same files.
    const TestRepository project, copy;
    writeManyFiles(project);
    writeManyFiles(copy);
    // Not removed: for some seconds after that, the file system is slow to make files.
    const QString startOver = "[ ! -e .git ] || mv .git $(mktemp -dp ~); git init -q";
    // The repository is made anew while the files stay, so all of them are untracked again. The
    // panel has to show them before everything can be staged, and that opening is not part of the
    // returned time.
    const auto stageAll = [&] {
        project.sh(startOver);
        timeToOpen(test, project);
        return timeToPatch(test, [&] { QMetaObject::invokeMethod(test.find("Stage all"), "clicked"); });
    };
    const auto [staging, alone] = medians(3, stageAll, [&] {
        copy.sh(startOver);
        return timeOfGit(copy, {"add", "-A"});
    });
    if (test.workspace.git()->panel()->stagedCount() != 20'000)
        qFatal("Not everything was staged.");
    printFigure("git: staging 20,000 new files, until the list shows it", staging, "ms", alone, atMost(1.5 * alone));

    QQuickItem *list = test.find("gitChanges");
    for (const auto &[name, distance] : {std::pair{"a notch of the wheel", 72}, std::pair{"a page", 340}}) {
        // Moves the list on by a fixed distance for each step, from wherever the last step left
        // it.
        printSteps(
            test.window, QByteArray("git: scrolling that list, ") + name,
            [&](int) { list->setProperty("contentY", list->property("contentY").toReal() + distance); }, atMost(8));
    }
}

// The oldest commit holds a key, so all history is scanned and nothing is pushed.
static void measureScan()
{
    const TestRepository project, origin;
    project.begin();
    project.connect(origin);
    // Each commit adds a file of 6,500 lines with about 46 bytes each, some 300 KB, so a hundred
    // commits make 30 MB. Automatic packing is off, or git could repack the history between the
    // runs.
    project.sh(R"sh(git config gc.auto 0; echo "key = sk-$(printf 'a%.0s' {1..40})" >> a.txt; git commit -qam Key
        for commit in $(seq 100); do
            seq -f "export const value%g = compute($commit, \"text\");" 6500 > file$commit.js
            git add -A; git commit -qm "Add file $commit"
        done)sh");
    const GitRepository repository(project.path());
    const auto scan = [&] {
        const TimedTask push(repository.chatPush("origin", "main", true));
        // Being refused is the expected end. A push that succeeds or fails for another reason ends
        // the run, since its time would not be that of a scan that found the key.
        if (!push.problem.contains("credential"))
            qFatal("The key was not found: %s", qPrintable(push.problem));
        return push.time;
    };
    // Git alone writes out the same history as patches.
    const auto [scanning, alone] = medians(5, scan, [&] { return timeOfGit(project, {"log", "-p"}); });
    printFigure("git: credential scan of 30 MB of history", scanning, "ms", alone, atMost(1.5 * alone));
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    const QApplication application(argc, argv);
    const GitHome home;
    // Set before the window and its workspace exist, so that they find the temporary folder.
    qputenv("XDG_DATA_HOME", home.path("data").toUtf8());
    TestWindow test;
    if (!resultOf(test.workspace.library()->load()) || !QTest::qWaitForWindowActive(test.window))
        qFatal("The window did not open.");
    measureReading(test);
    measureStaging(test);
    measureScan();
}
