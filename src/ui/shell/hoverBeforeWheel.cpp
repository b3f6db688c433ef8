#include "ui/shell/hoverBeforeWheel.h"

#include <QCoreApplication>
#include <QWheelEvent>
#include <QWindow>

namespace {
class WheelFilter : public QObject
{
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject *window, QEvent *event) override
    {
        if (event->type() != QEvent::Wheel)
            return false;
        const auto *wheel = static_cast<QWheelEvent *>(event);
        if (wheel->buttons() == Qt::NoButton) {
            QMouseEvent move(QEvent::MouseMove, wheel->position(), wheel->globalPosition(), Qt::NoButton, Qt::NoButton,
                wheel->modifiers());
            move.setTimestamp(wheel->timestamp());
            QCoreApplication::sendEvent(window, &move);
        }
        return false;
    }
};
}

void hoverBeforeWheel(QWindow *window)
{
    window->installEventFilter(new WheelFilter(window));
}
