// From Return in the address field to the loaded page, beside a bare WebEngineView of the same size. The pages are
// chapters of the Debian Reference, served on the loopback.

#include "bench/Figures.h"
#include "tests/RealWebEngine.h"
#include "tests/SiteServer.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"

#include <QApplication>
#include <QProcess>

using namespace std::chrono_literals;

static constexpr int chapterCount = 8;

static void idle(std::chrono::milliseconds time)
{
    QEventLoop loop;
    QTimer::singleShot(time, &loop, &QEventLoop::quit);
    loop.exec();
}

/// Prints the time of each chapter. `prepare` is not timed, and `load` ends with the loop that it is given.
static int timeChapters(const QString &site, const std::function<void(const QString &url)> &prepare,
    const std::function<void(const QString &url, QEventLoop &)> &load)
{
    for (int chapter = 1; chapter <= chapterCount; ++chapter) {
        const QString url = site + QString("/ch0%1.en.html").arg(chapter);
        prepare(url);
        idle(400ms);
        QEventLoop loading;
        const auto start = std::chrono::steady_clock::now();
        load(url, loading);
        loading.exec();
        std::printf("%f ", millisecondsSince(start));
    }
    return 0;
}

// Each of these runs in a process of its own, which has yet to load the engine.
static int browse(const QString &site)
{
    RealWebEngine web;
    PaneDesk desk;
    desk.services.web.real = &web.engine;
    WindowOver ui(desk.workspace);
    if (!QTest::qWaitForWindowActive(ui.window))
        return 1;
    const auto type = [&](const QString &url) {
        QTest::keyClick(ui.window, Qt::Key_L, Qt::ControlModifier);
        ui.type(url.toUtf8());
    };
    return timeChapters(site, type, [&](const QString &, QEventLoop &loading) {
        WebPage *page = desk.pane.tab()->page()->web();
        QObject::connect(page, &WebPage::finished, &loading, &QEventLoop::quit);
        QObject::connect(
            page, &WebPage::failed, [](const QUrl &, const QString &why) { qFatal("%s", qPrintable(why)); });
        QTest::keyClick(ui.window, Qt::Key_Return);
    });
}

static int browseBare(const QString &site)
{
    const RealWebEngine sameConditions;
    QQmlEngine engine;
    QQuickWindow window;
    window.resize(1440, 850);
    window.show();
    QQmlComponent component(&engine);
    // As in the program, QtQuick is loaded before the first page.
    component.setData("import QtQuick\nItem {}", {});
    std::unique_ptr<QObject> view;
    return timeChapters(
        site, [](const QString &) {},
        [&](const QString &url, QEventLoop &loading) {
            if (!view) {
                component.setData(
                    "import QtWebEngine\nWebEngineView { width: 875; height: 755; signal loaded\n"
                    "onLoadingChanged: load => { if (load.status === WebEngineView.LoadSucceededStatus) loaded() } }",
                    {});
                view.reset(
                    component.createWithInitialProperties({{"parent", QVariant::fromValue(window.contentItem())}}));
            }
            QObject::connect(view.get(), SIGNAL(loaded()), &loading, SLOT(quit()));
            view->setProperty("url", url);
        });
}

struct Times
{
    std::vector<double> first;
    /// The mean of the other chapters, for each run.
    std::vector<double> later;

    void add(const QString &kind, const QUrl &site)
    {
        QProcess run;
        QEventLoop serving;
        QObject::connect(&run, &QProcess::finished, &serving, &QEventLoop::quit);
        run.start(QApplication::applicationFilePath(), {kind, site.toString()});
        serving.exec();
        const QByteArrayList times = run.readAllStandardOutput().trimmed().split(' ');
        if (times.size() != chapterCount)
            qFatal("The pages did not load: %s", run.readAllStandardError().constData());
        first.push_back(times[0].toDouble());
        later.push_back(0);
        for (const QByteArray &time : times.mid(1))
            later.back() += time.toDouble() / (chapterCount - 1);
    }
};

int main(int argc, char *argv[])
{
    if (!qEnvironmentVariableIsSet("DISPLAY") && !qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    // A bare view crashes without the shared context, which our engine makes only with its first page.
    QApplication::setAttribute(Qt::AA_ShareOpenGLContexts, argc > 1 && argv[1] == QByteArray("bare"));
    const QApplication application(argc, argv);
    if (const QStringList arguments = application.arguments(); arguments.size() == 3)
        return arguments[1] == "bare" ? browseBare(arguments[2]) : browse(arguments[2]);

    const SiteServer reference("/usr/share/debian-reference");
    Times ours, bare;
    for (int run = 0; run < 7; ++run) {
        ours.add("ours", reference.url({}));
        bare.add("bare", reference.url({}));
    }
    printFigure("pane, from Return to the first page, beside a bare view", median(ours.first), "ms", median(bare.first),
        atMost(1.2 * median(bare.first)));
    printFigure("pane, from Return to a later page, beside a bare view", median(ours.later), "ms", median(bare.later),
        atMost(1.2 * median(bare.later)));
}
