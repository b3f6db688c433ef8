#include "workspace/computer/StrayClicks.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QWindow>

void StrayClicks::expectAt(const QPoint &point)
{
    m_points += point;
    QCoreApplication::instance()->installEventFilter(this);
}

void StrayClicks::forget()
{
    m_points.clear();
    QCoreApplication::instance()->removeEventFilter(this);
}

bool StrayClicks::eventFilter(QObject *receiver, QEvent *event)
{
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (!isPress || !receiver->isWindowType())
        return false;
    // Qt scales each screen around its corner, and rounds.
    const QScreen *screen = static_cast<QWindow *>(receiver)->screen();
    const QPointF corner = screen->geometry().topLeft();
    const qreal scale = screen->devicePixelRatio();
    const QPointF pressed = corner + (static_cast<QMouseEvent *>(event)->globalPosition() - corner) * scale;
    return std::ranges::any_of(
        m_points, [&](const QPoint &point) { return (pressed - point).manhattanLength() <= 2 * scale; });
}
