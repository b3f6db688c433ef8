#include "app/Lifecycle.h"
#include "app/SystemFileDialogs.h"
#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/dictation/InstalledSpeech.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "engine/library/Vault.h"
#include "engine/prompts/PromptCatalog.h"
#include "engine/tools/WebSearch.h"
#include "platform/hasGraphicsCard.h"
#include "platform/InstalledWebEngine.h"
#include "platform/Keyring.h"
#include "platform/quitOnSignals.h"
#include "platform/Resources.h"
#include "platform/Settings.h"
#include "platform/SingleInstance.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QApplication>
#include <QFileInfo>
#include <QIcon>
#include <QQmlApplicationEngine>
#include <QQuickWindow>
#include <QScreen>

#include <unistd.h>

static void bringToFront(QQuickWindow *window)
{
    // On Wayland only a token of the desktop raises a window or ends its minimising. A start from a terminal has none,
    // but a window that opens anew is shown all the same.
    if (QGuiApplication::platformName().startsWith(u"wayland") && !qEnvironmentVariableIsSet("XDG_ACTIVATION_TOKEN"))
        window->setVisible(false);
    window->setWindowStates(window->windowStates() & ~Qt::WindowMinimized);
    // Not show(), which would restore a maximised window.
    window->setVisible(true);
    window->raise();
    window->requestActivate();
}

// So Linux marks a program whose file is no longer the one that runs.
static bool isReplaced()
{
    return QFile::symLinkTarget(QStringLiteral("/proc/self/exe")).endsWith(QStringLiteral(" (deleted)"));
}

// Emulated OpenGL draws the whole window for each frame, Qt's software renderer only what has changed.
static void chooseRenderer()
{
    const bool isChosen = qEnvironmentVariableIsSet("QT_QUICK_BACKEND") || qEnvironmentVariableIsSet("QSG_RHI_BACKEND");
    const bool isSoftware = isChosen ? qgetenv("QT_QUICK_BACKEND") == "software" : !hasGraphicsCard();
    // The web engine must share the window's context, which can be said only before the application is made. It loads
    // the driver at once: 70 ms and 58 MB, for nothing when we draw by software.
    if (isSoftware)
        QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    else
        QApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
}

static int run(int argc, char *argv[])
{
    chooseRenderer();
    QApplication application(argc, argv);
    // By this the desktop finds the icon of the window. Some panels look for none.
    application.setDesktopFileName(QStringLiteral("brindlark"));
    application.setWindowIcon(QIcon(QStringLiteral(":/brindlark.svg")));
    application.setApplicationVersion(QStringLiteral(PROGRAM_VERSION));
    SingleInstance instance(Vault::folder());
    switch (instance.start()) {
    case SingleInstance::Start::first:
        break;
    case SingleInstance::Start::second:
        return 0;
    case SingleInstance::Start::unanswered:
        qCritical("Brindlark is running already, but does not answer.");
        return 1;
    }
    // Automations go on while the window is closed.
    application.setQuitOnLastWindowClosed(false);
    quitOnSignals();

    Keyring keyring;
    Settings settings;
    const BackendSettings backendSettings = BackendSettings::load();
    NetworkHttp http(backendSettings.ownCertificate());
    Backend backend(http, settings, backendSettings.address);
    LocalTokens tokens;
    Near models(backend, tokens);
    PromptCatalog prompts(http, backend, backendSettings.promptKey);
    SystemFileDialogs dialogs;
    WebSearch search(http, backend, backendSettings.searchKey);
    InstalledWebEngine web(Vault::folder() + QStringLiteral("/Browser"));
    InstalledSpeech speech;
    Workspace workspace(
        {keyring, settings, http, backend, models, tokens, prompts, dialogs, search, web, speech, backendSettings});
    Lifecycle lifecycle(workspace);

    QQmlApplicationEngine engine;
    QQuickWindow *window = openMainWindow(engine, workspace);
    if (!window)
        return 1;
    // The grips of a window that is larger than the screen would be out of reach.
    window->resize(window->size().boundedTo(window->screen()->availableSize()).expandedTo(window->minimumSize()));
    lifecycle.follow(window);
    dialogs.showOver(window);
    QObject::connect(&instance, &SingleInstance::raised, window, [window, &workspace] {
        bringToFront(window);
        if (isReplaced())
            workspace.window()->setError(QStringLiteral(
                "Brindlark was updated while it ran. Quit it with Ctrl+Q and start it again to use the new version."));
    });
    QObject::connect(workspace.window(), &WindowState::forwardRequested, window, [window] { bringToFront(window); });
    return application.exec();
}

// A package without a backend's address holds the services of local/. They start the program again, with their address,
// and end with it.
static void startServices(const QByteArray &program, int argc, char *argv[])
{
    const QByteArray services = program.first(program.lastIndexOf('/')) + "/../share/brindlark/local/start.mjs";
    if (qEnvironmentVariableIsSet("BRINDLARK_BACKEND") || access(services.constData(), R_OK) != 0)
        return;
    std::vector<const char *> words = {Resources::node, services.constData(), program.constData()};
    // With the null at their end.
    words.insert(words.end(), argv + 1, argv + argc + 1);
    execv(Resources::node, const_cast<char **>(words.data()));
    qCritical("The services could not be started: %s", strerror(errno));
}

int main(int argc, char *argv[])
{
    // Asked now: once an update has replaced the file, the link leads nowhere.
    const QByteArray program = QFile::encodeName(QFileInfo(QStringLiteral("/proc/self/exe")).symLinkTarget());
    startServices(program, argc, argv);
    const int code = run(argc, argv);
    if (code != Lifecycle::restartCode)
        return code;
    // All is saved and the lock is free. The process stays, because the desktop or a script may be waiting for it.
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
    execl(program.constData(), program.constData(), nullptr);
    qCritical("Brindlark could not be started again: %s", strerror(errno));
    return 1;
}
