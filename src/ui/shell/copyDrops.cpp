#include "ui/shell/copyDrops.h"

#include <QDragMoveEvent>
#include <QWindow>

namespace {
class DropFilter : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::DragMove)
            static_cast<QDragMoveEvent *>(event)->setDropAction(Qt::CopyAction);
        return false;
    }
};
}

void copyDrops(QWindow *window)
{
    window->installEventFilter(new DropFilter(window));
}
