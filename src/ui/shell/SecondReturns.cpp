#include "ui/shell/SecondReturns.h"

#include "ui/controls/Popups.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QStyleHints>
#include <QWindow>

SecondReturns::SecondReturns(QWindow *window, const Popups &popups) : QObject(window)
{
    window->installEventFilter(this);
    // Counted from the closing, which can come seconds after the key.
    connect(&popups, &Popups::changed, this, [this, &popups] {
        const bool isGuarded = m_lastKeyWasReturn && popups.count() == 0;
        m_dropping.setRemainingTime(isGuarded ? QGuiApplication::styleHints()->mouseDoubleClickInterval() : 0);
    });
}

bool SecondReturns::eventFilter(QObject *, QEvent *event)
{
    if (event->type() != QEvent::KeyPress)
        return false;
    const int key = static_cast<QKeyEvent *>(event)->key();
    m_lastKeyWasReturn = key == Qt::Key_Return || key == Qt::Key_Enter;
    if (!m_lastKeyWasReturn)
        m_dropping = {};
    return !m_dropping.hasExpired();
}
