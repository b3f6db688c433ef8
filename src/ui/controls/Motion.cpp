#include "ui/controls/Motion.h"

#include <QEvent>
#include <QGuiApplication>
#include <QStyleHints>

using namespace std::chrono_literals;

Motion::Motion()
{
    connect(&m_animations, &DesktopAnimations::changed, this, &Motion::reducedChanged);
    m_quiet.setSingleShot(true);
    m_quiet.setInterval(10s);
    connect(&m_quiet, &QTimer::timeout, this, [this] { setResting(true); });
    m_quiet.start();
    qApp->installEventFilter(this);
}

// Only what a window gets comes from the user. Items also hear of the mouse when they move under it.
bool Motion::eventFilter(QObject *receiver, QEvent *event)
{
    if (event->isInputEvent() && receiver->isWindowType()) {
        m_quiet.start();
        setResting(false);
    }
    return false;
}

void Motion::setResting(bool isResting)
{
    if (std::exchange(m_isResting, isResting) == isResting)
        return;
    // 0 stops the timer in each of Qt's editors, and -1 gives back the desktop's own setting.
    QGuiApplication::styleHints()->setCursorFlashTime(isResting ? 0 : -1);
    emit restingChanged();
}
