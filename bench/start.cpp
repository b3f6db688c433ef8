// From the start of a process to the first frame of its window, and to the first that shows a large library. Then the
// memory that the program holds with one.

#include "app/Lifecycle.h"
#include "bench/Figures.h"
#include "bench/GeneratedLibrary.h"
#include "bench/LongChat.h"
#include "bench/memory.h"
#include "engine/library/LibraryWriter.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"

#include <QApplication>
#include <QFileInfo>
#include <QProcess>

static const QByteArray libraryKey(32, 'k');

// Each of these runs in a process of its own, which ends with the frame that counts.
static int showEmptyWindow()
{
    QQuickWindow window;
    QObject::connect(&window, &QQuickWindow::frameSwapped, [] { _exit(0); });
    window.resize(1440, 850);
    window.show();
    return QApplication::exec();
}

static int showProgram(const QString &kind)
{
    TestServices services;
    services.keys.stored = libraryKey;
    Workspace workspace(services.forWorkspace());
    LibraryState &library = *workspace.library();
    const Lifecycle lifecycle(workspace);
    WindowOver ui(workspace);
    QObject::connect(ui.window, &QQuickWindow::frameSwapped, ui.window, [&] {
        const bool isShown = library.currentChat() && ui.find("chat " + library.currentChat()->title());
        if (kind == "program" || (kind == "library" && isShown))
            _exit(0);
    });
    const auto tellMemory = [] {
        std::printf("%f", megabytesHeld());
        std::fflush(stdout);
        _exit(0);
    };
    if (kind == "memory")
        QTimer::singleShot(3'000, tellMemory);
    return QApplication::exec();
}

static double timeOf(const QString &kind)
{
    std::vector<double> times;
    for (int i = 0; i < 9; ++i) {
        const auto start = std::chrono::steady_clock::now();
        if (QProcess::execute(QApplication::applicationFilePath(), {kind}) != 0)
            qFatal("The window did not appear.");
        times.push_back(millisecondsSince(start));
    }
    return median(times);
}

static double memoryWithLibrary()
{
    QProcess process;
    process.start(QApplication::applicationFilePath(), {"memory"});
    process.waitForFinished();
    return process.readAllStandardOutput().toDouble();
}

int main(int argc, char *argv[])
{
    if (!qEnvironmentVariableIsSet("DISPLAY") && !qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    if (const QString kind = application.arguments().value(1); !kind.isEmpty())
        return kind == "empty" ? showEmptyWindow() : showProgram(kind);

    const TestFolder data;
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    FakeKeyStore keys;
    keys.stored = libraryKey;

    const double empty = timeOf("empty");
    printFigure(
        "start, first frame of the program, beside an empty window", timeOf("program"), "ms", empty, atMost(400));
    for (const auto &[name, messagesEach] : {std::pair{"start, 5,000 chats of 4 million characters on the screen", 2},
             std::pair{"start, 5,000 chats of 20 million characters on the screen", 10}}) {
        if (!LibraryWriter(Vault::open(keys)).save(libraryOfManyChats(messagesEach)))
            return 1;
        printFigure(name, timeOf("library"), "ms", empty, atMost(400));
    }

    Library library = libraryOfManyChats(10);
    library.threads.append(LongChat().chat);
    library.current = library.threads.last().id;
    const Vault vault = Vault::open(keys);
    if (!LibraryWriter(vault).save(library))
        return 1;
    printFigure("memory, 2,000 replies open beside 20 million characters", memoryWithLibrary(), "MB",
        double(QFileInfo(vault.file).size()) / 1'000'000, atMost(150));
}
