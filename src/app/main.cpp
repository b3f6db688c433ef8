#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "platform/Keyring.h"
#include "platform/Settings.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QApplication>
#include <QQmlApplicationEngine>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    Keyring keyring;
    Settings settings;
    const BackendSettings places = BackendSettings::load();
    NetworkHttp http(places.ownCertificate());
    Backend backend(http, settings, places.address);
    Workspace workspace({keyring, backend});
    QQmlApplicationEngine engine;
    if (!openMainWindow(engine, workspace))
        return 1;
    return application.exec();
}
