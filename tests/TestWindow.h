#pragma once

#include "tests/TestServices.h"
#include "ui/shell/openMainWindow.h"
#include "workspace/Workspace.h"

#include <QQmlApplicationEngine>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTest>

/// The real window over a workspace of its own.
class TestWindow
{
public:
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    QQmlApplicationEngine engine;
    QQuickWindow *window = openMainWindow(engine, workspace);

    QQuickItem *find(const QString &name) { return find(name, window->contentItem()); }

    void press(const QString &name)
    {
        QQuickItem *item = find(name);
        const QPointF middle(item->width() / 2, item->height() / 2);
        QTest::mouseClick(window, Qt::LeftButton, {}, item->mapToScene(middle).toPoint());
    }

private:
    // Not findChild(): it misses what a list has made.
    static QQuickItem *find(const QString &name, QQuickItem *item)
    {
        if (item->objectName() == name && item->isVisible())
            return item;
        for (QQuickItem *child : item->childItems()) {
            if (QQuickItem *found = find(name, child))
                return found;
        }
        return nullptr;
    }
};
