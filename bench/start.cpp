#include "bench/Figures.h"
#include "tests/TestWindow.h"

#include <QApplication>
#include <QProcess>

// Runs in a process of its own, which ends with the first frame.
static int showWindow(QApplication &application, bool isEmpty)
{
    QQuickWindow empty;
    std::unique_ptr<TestWindow> program;
    if (!isEmpty)
        program = std::make_unique<TestWindow>();
    QQuickWindow *window = isEmpty ? &empty : program->window;
    QObject::connect(window, &QQuickWindow::frameSwapped, [] { _exit(0); });
    window->resize(1440, 850);
    window->show();
    return application.exec();
}

static double timeOf(const QString &program, const QString &kind)
{
    std::vector<double> times;
    for (int i = 0; i < 9; ++i) {
        const auto start = std::chrono::steady_clock::now();
        if (QProcess::execute(program, {kind}) != 0)
            qFatal("The window did not appear.");
        times.push_back(millisecondsSince(start));
    }
    return median(times);
}

int main(int argc, char *argv[])
{
    if (!qEnvironmentVariableIsSet("DISPLAY") && !qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() > 1)
        return showWindow(application, arguments[1] == "empty");

    const double empty = timeOf(arguments[0], "empty");
    printFigure("start, first frame of the program, beside an empty window", timeOf(arguments[0], "program"), "ms",
        empty, atMost(500));
}
