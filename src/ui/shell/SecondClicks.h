#pragma once

#include <QObject>
#include <QPointF>

class Popups;
class QMouseEvent;
class QWindow;

/// Drops the second half of a double click whose first half has opened or closed a popup.
///
/// It would press whatever has come under the pointer: "Allow once" in the details of a request, or a choice of the
/// card below a menu.
class SecondClicks : public QObject
{
public:
    /// Lives as long as the window.
    SecondClicks(QWindow *window, const Popups &popups);

private:
    struct Press
    {
        Qt::MouseButton button = Qt::NoButton;
        QPointF point;
        quint64 time = 0;
    };

    bool eventFilter(QObject *watched, QEvent *event) override;
    bool repeatsPress(const QMouseEvent &mouse) const;

    Press m_press;
    bool m_popupsHaveChanged = false;
    bool m_isDropping = false;
};
