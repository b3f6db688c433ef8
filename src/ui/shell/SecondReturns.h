#pragma once

#include <QDeadlineTimer>
#include <QObject>

class Popups;
class QWindow;

/// Drops a Return that comes right after one that has closed the last popup.
///
/// The focus is back in the composer by then, and it would send a draft that the user has not seen again.
class SecondReturns : public QObject
{
public:
    /// Lives as long as the window.
    SecondReturns(QWindow *window, const Popups &popups);

private:
    bool eventFilter(QObject *window, QEvent *event) override;

    bool m_lastKeyWasReturn = false;
    QDeadlineTimer m_dropping;
};
