#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "engine/prompts/PromptCatalog.h"
#include "platform/Keyring.h"
#include "platform/quitOnSignals.h"
#include "platform/Sandbox.h"
#include "platform/Settings.h"
#include "platform/SingleInstance.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QApplication>
#include <QDir>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QSessionManager>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

static QString dataFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + u"/Brindlark Mac"_s;
    if (!QFile::exists(folder)) {
        QDir().mkpath(folder);
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    return folder;
}

static void show(QQuickWindow *window)
{
    window->setWindowStates(window->windowStates() & ~Qt::WindowMinimized);
    window->show();
    window->raise();
    window->requestActivate();
}

static void keepAll(Workspace &workspace)
{
    workspace.composer()->keepDraft();
    workspace.turn()->stop();
    [[maybe_unused]] const bool isSaved = workspace.library()->save();
}

// When the program and its sandbox have crashed together, the next start tidies up after both.
static void tidyProjects(const Library &library)
{
    QSet<QString> folders;
    for (const ThreadInfo &chat : library.threads)
        if (chat.folder.isLocalFile())
            folders += chat.folder.toLocalFile();
    Sandbox::tidy(folders.values());
}

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    SingleInstance instance(dataFolder());
    if (!instance.isFirst()) {
        if (instance.raiseFirst())
            return 0;
        qCritical("Brindlark is running already, and its window can't be reached.");
        return 1;
    }
    // Automations go on while the window is closed.
    application.setQuitOnLastWindowClosed(false);
    quitOnSignals();

    Keyring keyring;
    Settings settings;
    const BackendSettings places = BackendSettings::load();
    NetworkHttp http(places.ownCertificate());
    Backend backend(http, settings, places.address);
    LocalTokens tokens;
    Near models(backend, tokens);
    PromptCatalog prompts(http, backend, places.promptKey);
    Workspace workspace({keyring, http, backend, models, tokens, prompts});
    const LibraryState &library = *workspace.library();
    QObject::connect(&library, &LibraryState::opened, &library, [&library] { tidyProjects(library.content()); });
    const auto keep = [&workspace] { keepAll(workspace); };
    QObject::connect(&application, &QApplication::aboutToQuit, &workspace, keep);
    QObject::connect(&application, &QApplication::commitDataRequest, &workspace, keep);

    // The file is read while the views are made.
    workspace.library()->loadSoon();
    QQmlApplicationEngine engine;
    QQuickWindow *window = openMainWindow(engine, workspace);
    if (!window)
        return 1;
    QObject::connect(&instance, &SingleInstance::raised, window, [window] { show(window); });
    return application.exec();
}
