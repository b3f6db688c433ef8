#include "workspace/computer/StrayClicks.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QScreen>
#include <QWindow>

void StrayClicks::expectAt(const QPoint &point, int presses)
{
    // Earlier clicks there have long arrived.
    m_points.removeAll(point);
    m_points += QList<QPoint>(presses, point);
    QCoreApplication::instance()->installEventFilter(this);
}

void StrayClicks::forget()
{
    m_points.clear();
    QCoreApplication::instance()->removeEventFilter(this);
}

bool StrayClicks::eventFilter(QObject *receiver, QEvent *event)
{
    if (!receiver->isWindowType())
        return false;
    // Qt tells of a second press as of any other, and then of the double click.
    if (event->type() == QEvent::MouseButtonDblClick)
        return m_wasStray;
    if (event->type() != QEvent::MouseButtonPress)
        return false;
    // Qt scales each screen around its corner, and rounds.
    const QScreen *screen = static_cast<QWindow *>(receiver)->screen();
    const QPointF corner = screen->geometry().topLeft();
    const qreal scale = screen->devicePixelRatio();
    const QPointF pressed = corner + (static_cast<QMouseEvent *>(event)->globalPosition() - corner) * scale;
    const auto stray = std::ranges::find_if(
        m_points, [&](const QPoint &point) { return (pressed - point).manhattanLength() <= 2 * scale; });
    m_wasStray = stray != m_points.end();
    if (m_wasStray)
        m_points.erase(stray);
    return m_wasStray;
}
