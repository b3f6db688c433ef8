// What a large library costs the main thread, and with it the window, when the user types, goes to another chat or
// project, reads a reply as it comes in or searches the scheduled tasks.

#include "workspace/chats/Chats.h"
#include "bench/Figures.h"
#include "engine/library/LibraryWriter.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"
#include "tests/TestServices.h"
#include "tests/WindowOver.h"
#include "workspace/projects/Projects.h"
#include "workspace/schedule/Schedule.h"
#include "workspace/Workspace.h"

#include <QSignalSpy>

static Library manyChats(const TestFolder &place)
{
    Library library;
    for (int i = 0; i < 100; ++i) {
        const QString path = QFileInfo(place.write(QString("project %1/index.html").arg(i))).path();
        library.projectFolders.append(QUrl::fromLocalFile(path));
        library.projectPermissions[path] = ProjectPermission::of(path).value();
    }
    for (int i = 0; i < 500; ++i) {
        library.scheduled.append({.name = QString("Count the owls of tree %1").arg(i),
            .prompt = QString("Read what has changed since yesterday, and sum it up. ").repeated(5),
            .folder = library.projectFolders[i % 100],
            .nextRun = Date::now() + 3600 * (i + 1),
            .frequency = allFrequencies[i % allFrequencies.size()]});
    }
    for (int i = 0; i < 5'000; ++i) {
        ThreadInfo chat{.folder = library.projectFolders[i % 100]};
        for (int line = 0; line < 20; ++line)
            chat.lines.append({.user = line % 2 == 0, .text = QString("Größer than owls %1, ").arg(i).repeated(20)});
        library.threads.append(chat);
    }
    return library;
}

static void measure(const char *name, const std::function<void(int)> &act, double aim = frameTime)
{
    std::vector<double> times;
    for (int i = 0; i < 50; ++i) {
        const double start = workingTime();
        act(i);
        QCoreApplication::processEvents();
        times.push_back(workingTime() - start);
        // The writer saves meanwhile, and shares what it writes.
        QTest::qWait(5);
    }
    printFigure(name, median(times), "ms", frameTime, atMost(aim));
}

static void measureAutomationsPage(Workspace &workspace)
{
    WindowOver ui(workspace);
    const auto awaitFrame = [&] {
        if (!QSignalSpy(ui.window, &QQuickWindow::frameSwapped).wait())
            qFatal("Nothing was drawn.");
    };
    workspace.schedule()->automations()->showAutomations();
    QTest::qWait(500);
    ui.press("searchTasks");
    ui.type("tree ");
    // Each key changes all rows on the screen: a digit leaves a fifth of the tasks, taking it back brings all again.
    const auto press = [&](int i) {
        QTest::keyClick(ui.window, i % 2 ? Qt::Key_Backspace : Qt::Key_2);
        awaitFrame();
    };
    measure("500 tasks: a key in the search, drawn", press, 8);
    const QList<ScheduledTask> tasks = workspace.library()->content().scheduled;
    measure("500 tasks: pausing one, drawn", [&](int i) {
        workspace.schedule()->automations()->toggleAutomation(tasks[i].id);
        awaitFrame();
    });
}

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    const TestFolder data, place;
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    TestServices services;
    services.keys.stored = QByteArray(32, 'k');
    if (!LibraryWriter(Vault::open(services.keys)).save(manyChats(place)))
        return 1;
    Workspace workspace(services.forWorkspace());
    LibraryState &library = *workspace.library();
    if (!resultOf(library.load()))
        return 1;

    const QList<ThreadInfo> chats = library.content().threads;
    measure("5,000 chats: a key", [&](int i) { workspace.composer()->setDraft(QString(i, 'x')); });
    measure("5,000 chats: to another chat", [&](int i) { workspace.chats()->select(chats[chats.size() - 1 - i].id); });
    measure("5,000 chats: a piece of a reply", [&](int i) {
        library.changeChat(library.content().current)->lines.last().text += "owl ";
        if (i % 10 == 0)
            library.saveSoon();
    });
    measure("5,000 chats: a new allowance", [&](int) { library.changeOutsideChats(); });
    measure("5,000 chats: a change of their list", [&](int) { library.change(); });

    const QList<QUrl> projects = library.content().projectFolders;
    const auto open = [&](int i) { workspace.projects()->opening()->useKnownProject(projects[i]); };
    measure("5,000 chats: to another of 100 projects", open, 5);
    const auto tick = [&](int) { workspace.schedule()->scheduler()->runDueAutomation(Date::now()); };
    measure("500 tasks: a tick with nothing due", tick, 0.1);
    measureAutomationsPage(workspace);
}
