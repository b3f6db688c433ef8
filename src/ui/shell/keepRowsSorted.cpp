#include "ui/shell/keepRowsSorted.h"

#include <QAccessible>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTimer>

#include <algorithm>

using namespace std::chrono_literals;

static void sortRowsBelow(QQuickItem *item)
{
    if (item->inherits("QQuickListView")) {
        QList<QQuickItem *> rows = item->property("contentItem").value<QQuickItem *>()->childItems();
        std::ranges::stable_sort(rows, {}, &QQuickItem::y);
        for (qsizetype i = 1; i < rows.size(); ++i)
            rows[i]->stackAfter(rows[i - 1]);
    }
    for (QQuickItem *child : item->childItems())
        sortRowsBelow(child);
}

namespace {
class TabFilter : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *window, QEvent *event) override
    {
        const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab)
            sortRowsBelow(static_cast<QQuickWindow *>(window)->contentItem());
        return false;
    }
};
}

void keepRowsSorted(QQuickWindow *window)
{
    window->installEventFilter(new TabFilter(window));

    // A screen reader asks at any time, but hears nothing so fast that each frame would matter.
    auto *soon = new QTimer(window);
    soon->setSingleShot(true);
    soon->setInterval(200ms);
    QObject::connect(window, &QQuickWindow::afterAnimating, soon, [soon] {
        if (QAccessible::isActive() && !soon->isActive())
            soon->start();
    });
    QObject::connect(soon, &QTimer::timeout, window, [window] { sortRowsBelow(window->contentItem()); });
}
