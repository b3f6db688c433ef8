#include "app/Lifecycle.h"

#include "platform/Mounts.h"
#include "platform/Sandbox.h"
#include "workspace/chats/Chats.h"
#include "workspace/schedule/Schedule.h"
#include "workspace/updates/AppUpdates.h"
#include "workspace/Workspace.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QSessionManager>
#include <QTimer>

#include <algorithm>
#include <cstdlib>

using namespace std::chrono_literals;

static Lifecycle *current = nullptr;
static constexpr auto onceAndQueued = Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection);

Lifecycle::Lifecycle(Workspace &workspace) : m_workspace(workspace)
{
    connect(workspace.library(), &LibraryState::opened, this, &Lifecycle::endEvenWithoutDisplay);
    // Not before the chats are on the screen.
    connect(workspace.library(), &LibraryState::opened, this,
        [this] { QTimer::singleShot(1s, this, &Lifecycle::tidyProjects); });
    connect(workspace.library(), &LibraryState::opened, &workspace.core().account, &AccountState::refreshUsage);
    connect(qApp, &QGuiApplication::aboutToQuit, this, &Lifecycle::end);
    connect(workspace.updates(), &AppUpdates::restartRequested, this, [] { QCoreApplication::exit(restartCode); });
    // The desktop session is about to end. The user can still stay, so a running turn goes on.
    connect(qApp, &QGuiApplication::commitDataRequest, this, &Lifecycle::save);
    // The file is read while the views are made.
    begin();
}

Lifecycle::~Lifecycle()
{
    current = nullptr;
}

void Lifecycle::follow(QQuickWindow *window)
{
    connect(window, &QWindow::visibleChanged, this, [this](bool isVisible) {
        m_workspace.window()->setClosed(!isVisible);
        if (isVisible)
            begin();
    });

    m_workspace.window()->setStarting(true);
    // Queued, because the views hear of the library only at the end of the event in which it has opened.
    const LibraryState *library = m_workspace.library();
    const auto awaitFrame = [this, window] { endStartAfterFrame(window); };
    if (library->isLoading())
        connect(library, &LibraryState::isLoadingChanged, window, awaitFrame, onceAndQueued);
    else
        QMetaObject::invokeMethod(window, awaitFrame, Qt::QueuedConnection);
}

void Lifecycle::endStartAfterFrame(QQuickWindow *window)
{
    // Queued, so that what has waited does not run inside the frame.
    connect(window, &QQuickWindow::frameSwapped, this, &Lifecycle::endStart, onceAndQueued);
    window->update();
}

void Lifecycle::endStart()
{
    m_workspace.window()->setStarting(false);
    m_workspace.updates()->start();
}

void Lifecycle::begin()
{
    m_workspace.library()->loadSoon();
    m_workspace.schedule()->scheduler()->startScheduler();
    m_workspace.core().account.refreshUsage();
}

// Without a display Qt calls exit() from inside the event loop. That happens whenever a session manager does not wait
// for its programs. All objects still exist then, and what is needed to save was begun before this is registered.
void Lifecycle::endEvenWithoutDisplay()
{
    current = this;
    std::atexit([] {
        if (current)
            current->end();
    });
}

// When the program and its sandbox have crashed together, the next start tidies up after both.
void Lifecycle::tidyProjects()
{
    QSet<QString> folders;
    for (const ThreadInfo &chat : m_workspace.library()->content().threads)
        if (chat.folder.isLocalFile())
            folders += chat.folder.toLocalFile();
    QStringList projects = folders.values();
    // One that doesn't answer holds up those after it.
    std::ranges::stable_partition(
        projects, [mounts = Mounts::list()](const QString &folder) { return !Mounts::canHang(folder, mounts); });
    m_tidying.emplace(Sandbox::tidying(projects));
}

void Lifecycle::save()
{
    [[maybe_unused]] const bool isSaved = m_workspace.library()->save();
}

void Lifecycle::end()
{
    m_workspace.turn()->endWithProgram();
    save();
}
