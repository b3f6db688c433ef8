#include "ui/sponsor/WindowAudience.h"

#include "ui/controls/Popups.h"

#include <QTimer>
#include <QWindow>

using namespace std::chrono_literals;

WindowAudience::WindowAudience(QWindow *window, const Popups &popups)
    : Audience(window)
    , m_window(*window)
    , m_popups(popups)
{
    window->installEventFilter(this);
}

bool WindowAudience::canSee() const
{
    return m_window.isVisible() && m_window.isExposed() && !m_window.windowStates().testFlag(Qt::WindowMinimized) &&
           !m_popups.isSheetOpen();
}

bool WindowAudience::isAttentive() const
{
    return m_window.isActive() && BootClock::now() < m_attentiveUntil;
}

// Not delay(), which may end a little early.
Task<> WindowAudience::nextSecond()
{
    Waiting second;
    QTimer::singleShot(1s, Qt::PreciseTimer, &second, &Waiting::wake);
    co_await second;
}

bool WindowAudience::eventFilter(QObject *, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::KeyPress || type == QEvent::MouseMove || type == QEvent::MouseButtonPress ||
        type == QEvent::Wheel)
        m_attentiveUntil = BootClock::now() + 1min;
    return false;
}
