// How fast a site shows in the preview, beside the same files through file:// in a bare view, and what following its
// edits and serving a large file cost the main thread.

#include "bench/Figures.h"
#include "platform/Resources.h"
#include "tests/RealFiles.h"
#include "tests/RealWebEngine.h"
#include "tests/Sites.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/preview/LiveRefresh.h"

#include <QApplication>
#include <QProcess>
#include <QSignalSpy>
#include <QWebEngineView>

using Clock = std::chrono::steady_clock;

// Not QTest::qWait(), which sleeps between two turns of the event loop.
static void runFor(int milliseconds)
{
    // The loop handles page messages and timers as they fall due. The timer is precise because a
    // coarse one may be off by 5%.
    QEventLoop loop;
    QTimer::singleShot(milliseconds, Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

// The caller builds the spy as an argument, so it listens before the clock starts and before act()
// runs. A signal that act() sends on the spot is therefore counted too.
static double timeUntil(QSignalSpy signal, const std::function<void()> &act)
{
    const auto start = Clock::now();
    act();
    // wait() hears only a new signal. For one that came during act() it would wait the full 30
    // seconds, so the spy is asked first.
    if (signal.isEmpty() && !signal.wait(30'000))
        qFatal("The page did not answer.");
    return millisecondsSince(start);
}

/// The window with a preview of the project.
struct ShownSite : PaneDesk, WindowOver
{
    // Bases are built in the order they are listed, so PaneDesk is ready when WindowOver is given
    // the workspace. The engine is kept as a pointer and must outlive this object.
    explicit ShownSite(WebEngine &engine) : WindowOver(workspace) { services.web.real = &engine; }

    TabPage &page() { return *pane.tab()->page(); }
    void open()
    {
        site.showSitePreview();
        // showSitePreview() has already begun the load, so there is nothing left to do here but
        // wait, and the time is dropped.
        timeUntil({page().web(), &WebPage::finished}, [] {});
        runFor(500);
    }
};

static void measureLoad(const char *name, ShownSite &ui, const QString &path)
{
    ui.open();
    QWebEngineView bare;
    // The same size as the preview, so that both lay out and paint the same area.
    bare.resize(ui.page().web()->item()->size().toSize());
    bare.show();
    const QUrl file = QUrl::fromLocalFile(ui.page().site()->assets().folder().file(path));
    std::vector<double> ours, yardstick;
    // The two take turns, so a machine that slows down for a while slows both. The pauses keep
    // what one load leaves behind out of the time of the next.
    for (int round = 0; round < 21; ++round) {
        ours.push_back(timeUntil({ui.page().web(), &WebPage::finished}, [&] { ui.page().loadSite(path); }));
        runFor(150);
        yardstick.push_back(timeUntil({&bare, &QWebEngineView::loadFinished}, [&] { bare.load(file); }));
        runFor(150);
    }
    // With a median of 40 ms in the bare view, the preview may take 60 ms.
    printFigure(name, median(ours), "ms", median(yardstick), atMost(1.5 * median(yardstick)));
}

static void measureReference(WebEngine &engine)
{
    ShownSite ui(engine);
    const QFileInfo chapter(RealFiles::referencePage);
    // path() is the folder of the chapter, so the files beside it that the page refers to come
    // along.
    Sites::copy(chapter.path(), ui.project.path());
    ui.project.write("index.html");
    measureLoad("first chapter of the Debian Reference", ui, chapter.fileName());
}

static void measureViteTemplate(WebEngine &engine)
{
    ShownSite ui(engine);
    Sites::copy(Sites::viteTemplate, ui.project.path());
    QProcess build;
    build.setWorkingDirectory(ui.project.path());
    build.start(Resources::file("tools/brindlark-preview"), {});
    // waitForFinished() is also false when the tool could not start or ran longer than 30 seconds,
    // its default. The site must be built before the preview opens it.
    if (!build.waitForFinished() || build.exitCode() != 0)
        qFatal("%s", build.readAllStandardError().constData());
    measureLoad("built template of Vite", ui, "index.html");
}

static void measureStyleEdit(WebEngine &engine)
{
    ShownSite ui(engine);
    ui.project.write("a.css", "");
    // The page copies its computed colour into its title before each frame. So a new title tells
    // that the saved style sheet is in force: in the second round it goes from rgb(1, 0, 0) to
    // rgb(2, 0, 0).
    ui.project.write("index.html", "<link rel=stylesheet href=a.css><body>Owls<script>(function watch() {"
                                   "document.title = getComputedStyle(document.body).color;"
                                   "requestAnimationFrame(watch) })()</script>");
    ui.open();
    // At each point between two passes.
    double longest = 0;
    // A different red each round, for a colour saved twice would leave the title as it was and the
    // wait would fail.
    for (int red = 1; red <= 8; ++red) {
        const auto save = [&] {
            ui.project.write("a.css", "body { color: rgb(" + QByteArray::number(red) + ",0,0) }");
        };
        longest = std::max(longest, timeUntil({ui.page().web(), &WebPage::titleChanged}, save));
        // Pauses of 0, 100, 200 ms and so on move each save to another moment of the refresh's
        // rhythm. As the delay depends on that moment, the longest one is printed, not the median.
        runFor(100 * (red - 1));
    }
    printFigure("saved style sheet to new colour, longest", longest, "ms", 1'200, atMost(1'200));
}

static void measurePass(WebEngine &engine)
{
    ShownSite ui(engine);
    QByteArray page;
    // 255 style sheets and index.html make the 256 files. They are linked, so that the page loads
    // them.
    for (int number = 0; number < 255; ++number) {
        const QByteArray name = QByteArray::number(number) + ".css";
        ui.project.write(name, "");
        page += "<link rel=stylesheet href=" + name + '>';
    }
    ui.project.write("index.html", page);
    ui.open();
    // A hidden window isn't drawn, so painting stays out of the main thread's working time.
    ui.window->hide();
    runFor(1'000);
    // The first pass runs at once, and the second never. What the waiting alone costs is taken off.
    const auto workFor = [](TabPage *followed) {
        LiveRefresh refresh;
        const double start = workingTime();
        refresh.setPage(followed);
        runFor(50);
        // The result is worked out before the refresh is destroyed, so taking it down isn't
        // counted.
        return workingTime() - start;
    };
    std::vector<double> times;
    // If a run with the page works for 0.9 ms and one without for 0.2 ms, the round counts 0.7 ms.
    for (int round = 0; round < 21; ++round)
        times.push_back(workFor(&ui.page()) - workFor(nullptr));
    printFigure("pass over 256 unchanged files, main thread", median(times), "ms", 1, atMost(1));
}

static void measureLargeFile(WebEngine &engine)
{
    ShownSite ui(engine);
    ui.project.write("long.wav", Sites::silence(30'000'000));
    ui.project.write("index.html", "<video preload=auto></video>");
    ui.open();
    double longest = 0, last = workingTime();
    QTimer turns;
    // exchange() hands back the old mark and sets a new one, so each tick sees the work since the
    // tick before: marks of 10 and 14 ms make a turn of 4 ms.
    turns.callOnTimeout([&] { longest = std::max(longest, workingTime() - std::exchange(last, workingTime())); });
    turns.start(1);
    // The source is set only now, so that loading it is measured too. Each jump waits for the one
    // before, since a new seek would cut short one still under way.
    resultOf(
        ui.page().web()->evaluate("const video = document.querySelector('video');"
                                  "video.src = 'long.wav'; await new Promise((done) => video.oncanplay = done);"
                                  "for (const second of [3000, 1000, 2000, 3700]) {"
                                  "  video.currentTime = second; await new Promise((done) => video.onseeked = done);"
                                  "}"));
    printFigure("serving 30 MB to a player, longest turn", longest, "ms", frameTime, atMost(frameTime));
}

int main(int count, char **words)
{
    // Before the application is built, as it chooses its platform then.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    QApplication application(count, words);
    // Made after the application and destroyed before it. It also outlives each ShownSite, which
    // holds a pointer to its engine.
    RealWebEngine web;
    measureReference(web.engine);
    measureViteTemplate(web.engine);
    measureStyleEdit(web.engine);
    measurePass(web.engine);
    measureLargeFile(web.engine);
}
