#include "ui/shell/SecondClicks.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

SecondClicks::SecondClicks(QWindow *window) : QObject(window)
{
    // Not on the window, where the filter that Qt adds with the first popup would come first and deliver the press.
    QCoreApplication::instance()->installEventFilter(this);
}

bool SecondClicks::repeatsPress(const QMouseEvent &mouse) const
{
    const QStyleHints *hints = QGuiApplication::styleHints();
    return mouse.button() == m_press.button &&
           mouse.timestamp() - m_press.time < quint64(hints->mouseDoubleClickInterval()) &&
           (mouse.position() - m_press.point).manhattanLength() < hints->startDragDistance();
}

bool SecondClicks::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != parent())
        return false;
    if (event->type() != QEvent::MouseButtonPress)
        return m_isDropping &&
               (event->type() == QEvent::MouseButtonDblClick || event->type() == QEvent::MouseButtonRelease);

    const auto &mouse = *static_cast<QMouseEvent *>(event);
    m_isDropping = std::exchange(m_layersHaveChanged, false) && repeatsPress(mouse);
    m_press = {mouse.button(), mouse.position(), mouse.timestamp()};
    return m_isDropping;
}
