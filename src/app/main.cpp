#include "platform/Keyring.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QApplication>
#include <QQmlApplicationEngine>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    Keyring keyring;
    Workspace workspace(keyring);
    QQmlApplicationEngine engine;
    if (!openMainWindow(engine, workspace))
        return 1;
    return application.exec();
}
