// What a large library costs the main thread, and with it the window, when the user types, goes to another chat or
// reads a reply as it comes in.

#include "workspace/chats/Chats.h"
#include "bench/Figures.h"
#include "engine/library/LibraryWriter.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"
#include "tests/TestServices.h"
#include "workspace/Workspace.h"

static Library manyChats(const QUrl &folder)
{
    Library library;
    for (int i = 0; i < 5'000; ++i) {
        ThreadInfo chat{.folder = folder};
        for (int line = 0; line < 20; ++line)
            chat.lines.append({.user = line % 2 == 0, .text = QString("Größer than owls %1, ").arg(i).repeated(20)});
        library.threads.append(chat);
    }
    return library;
}

static void measure(const char *name, const std::function<void(int)> &act)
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
    printFigure(name, median(times), "ms", frameTime, atMost(frameTime));
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const TestFolder data, project;
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    TestServices services;
    services.keys.stored = QByteArray(32, 'k');
    if (!LibraryWriter(Vault::open(services.keys)).save(manyChats(QUrl::fromLocalFile(project.path()))))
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
    measure("5,000 chats: a new allowance", [&](int) { library.change(); });
}
