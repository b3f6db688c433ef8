#include "ui/shell/sortRowsBeforeTab.h"

#include <QQuickItem>
#include <QQuickWindow>

#include <algorithm>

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

void sortRowsBeforeTab(QQuickWindow *window)
{
    window->installEventFilter(new TabFilter(window));
}
