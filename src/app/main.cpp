#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "engine/prompts/PromptCatalog.h"
#include "platform/Keyring.h"
#include "platform/Sandbox.h"
#include "platform/Settings.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QApplication>
#include <QQmlApplicationEngine>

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
    Keyring keyring;
    Settings settings;
    const BackendSettings places = BackendSettings::load();
    NetworkHttp http(places.ownCertificate());
    Backend backend(http, settings, places.address);
    LocalTokens tokens;
    Near models(backend, tokens);
    PromptCatalog prompts(http, backend, places.promptKey);
    Workspace workspace({keyring, http, backend, models, prompts});
    const LibraryState &library = *workspace.library();
    QObject::connect(&library, &LibraryState::opened, &library, [&library] { tidyProjects(library.content()); });
    QQmlApplicationEngine engine;
    if (!openMainWindow(engine, workspace))
        return 1;
    return application.exec();
}
