#pragma once

#include "base/Timing.h"
#include "workspace/sponsor/Audience.h"

class Popups;
class QWindow;

/// Whoever sits before the main window, as far as the window can tell. That another window covers it, Qt can't tell.
class WindowAudience final : public Audience
{
public:
    /// It belongs to the window.
    WindowAudience(QWindow *window, const Popups &popups);

    bool canSee() const override;
    bool isAttentive() const override;
    Task<> nextSecond() override;

private:
    bool eventFilter(QObject *watched, QEvent *event) override;

    const QWindow &m_window;
    const Popups &m_popups;
    BootClock::time_point m_attentiveUntil;
};
