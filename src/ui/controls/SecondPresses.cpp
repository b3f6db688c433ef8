#include "ui/controls/SecondPresses.h"

#include "ui/controls/Popups.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>

void SecondPresses::watch(QWindow *window, const Popups &popups)
{
    m_window = window;
    // Not on the window, where the filter that Qt adds with the first popup would come first and deliver the press.
    QCoreApplication::instance()->installEventFilter(this);
    connect(&popups, &Popups::changed, this, [this, &popups] {
        noteChange();
        // Counted from the closing, which can come seconds after the key.
        const bool isGuarded = m_lastKeyWasReturn && popups.count() == 0;
        m_droppingReturns.setRemainingTime(isGuarded ? QGuiApplication::styleHints()->mouseDoubleClickInterval() : 0);
    });
}

bool SecondPresses::dropsClick(const QMouseEvent &mouse)
{
    const QStyleHints *hints = QGuiApplication::styleHints();
    const bool isSecond = mouse.button() == m_click.button &&
                          mouse.timestamp() - m_click.time < quint64(hints->mouseDoubleClickInterval()) &&
                          (mouse.position() - m_click.point).manhattanLength() < hints->startDragDistance();
    m_click = {mouse.button(), mouse.position(), mouse.timestamp()};
    const bool hasChanged = std::exchange(m_hasChanged, false);
    // A third one goes the way of the second.
    return isSecond && (hasChanged || m_isDroppingClick);
}

bool SecondPresses::dropsKey(const QKeyEvent &key)
{
    m_lastKeyWasReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (!m_lastKeyWasReturn)
        m_droppingReturns = {};
    return !m_droppingReturns.hasExpired();
}

bool SecondPresses::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != m_window)
        return false;
    switch (event->type()) {
    case QEvent::KeyPress:
        return dropsKey(*static_cast<QKeyEvent *>(event));
    case QEvent::MouseButtonPress:
        m_isDroppingClick = dropsClick(*static_cast<QMouseEvent *>(event));
        return m_isDroppingClick;
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
        return m_isDroppingClick;
    default:
        return false;
    }
}
