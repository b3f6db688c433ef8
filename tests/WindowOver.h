#pragma once

#include "ui/controls/Popups.h"
#include "ui/shell/openMainWindow.h"

#include <QQmlApplicationEngine>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTest>

/// The real window over a workspace that outlives it. Whatever a view warns of fails the test.
class WindowOver
{
public:
    QQmlApplicationEngine engine;
    QQuickWindow *window = nullptr;

    explicit WindowOver(Workspace &workspace)
    {
        QObject::connect(&engine, &QQmlEngine::warnings,
            [](const QList<QQmlError> &warnings) { QFAIL(qPrintable(warnings.first().toString())); });
        window = openMainWindow(engine, workspace);
    }

    /// A view alone, over the window's content: `show("PushButton { title: 'Send' }")`.
    std::unique_ptr<QQuickItem> show(const QByteArray &view, const QVariantMap &properties = {})
    {
        QQmlComponent component(&engine);
        component.setData("import QtQuick\nimport Brindlark.Ui\n" + view, {});
        auto *item = qobject_cast<QQuickItem *>(component.createWithInitialProperties(properties));
        if (!item)
            qFatal("%s", qPrintable(component.errorString()));
        item->setParentItem(window->contentItem());
        // Above the title line and below the popups. The frame lies above those too, and would take its clicks.
        item->setZ(10);
        if (QQuickItem *frame = find("windowFrame"))
            frame->setVisible(false);
        return std::unique_ptr<QQuickItem>(item);
    }

    QQuickItem *find(const QString &name) { return find(name, window->contentItem()); }

    /// Any sheet, alert, menu or popover.
    bool isPopupOpen()
    {
        return engine.singletonInstance<Popups *>(qmlTypeId("Brindlark.Ui", 1, 0, "Popups"))->count() > 0;
    }

    void press(const QString &name)
    {
        QTRY_VERIFY2(find(name), qPrintable(name));
        // What has just appeared has its place with the next frame.
        window->grabWindow();
        QQuickItem *item = find(name);
        const QPointF middle(item->width() / 2, item->height() / 2);
        QTest::mouseClick(window, Qt::LeftButton, {}, item->mapToScene(middle).toPoint());
    }

    /// Waits until the right pane is at rest. A press would miss what is still sliding in.
    [[nodiscard]] bool paneSlidesIn()
    {
        return QTest::qWaitFor([this] {
            const QQuickItem *pane = find("rightPane");
            return pane && qFuzzyCompare(pane->mapToScene({pane->width(), 0}).x(), window->width());
        });
    }

    /// Turns the wheel over the middle of an item. Positive notches go down.
    void scroll(const QString &name, int notches)
    {
        QQuickItem *item = find(name);
        const QPointF middle = item->mapToScene(item->boundingRect().center());
        for (int turned = 0; turned < std::abs(notches); ++turned) {
            const QPoint angle(0, notches > 0 ? -120 : 120);
            QWheelEvent event(middle, window->mapToGlobal(middle), {}, angle, {}, {}, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(window, &event);
        }
    }

    void type(const QByteArray &text)
    {
        for (const char key : text)
            QTest::keyClick(window, key);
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
