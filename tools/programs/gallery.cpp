// Shows a window that is made of our views alone: gallery FILE.qml

#include "ui/shell/openMainWindow.h"

#include <QGuiApplication>
#include <QQmlApplicationEngine>

int main(int argc, char *argv[])
{
    QGuiApplication application(argc, argv);
    QQmlApplicationEngine engine;
    prepareForViews(engine);
    engine.load(application.arguments().value(1));
    return engine.rootObjects().isEmpty() ? 1 : application.exec();
}
