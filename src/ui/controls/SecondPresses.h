#pragma once

#include <QDeadlineTimer>
#include <QObject>
#include <QPointF>
#include <qqmlintegration.h>

class Popups;
class QKeyEvent;
class QMouseEvent;
class QWindow;

/// Drops the second half of a double click, or a second Return, when the first has changed what it would reach: "Allow
/// once" below a menu that has closed, or a draft that has the focus again and would be sent unseen.
class SecondPresses : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// The window and the popups live as long as the views.
    void watch(QWindow *window, const Popups &popups);

    /// A click has put something else under the pointer. Popups need not say so.
    Q_INVOKABLE void noteChange() { m_hasChanged = true; }

private:
    struct Click
    {
        Qt::MouseButton button = Qt::NoButton;
        QPointF point;
        quint64 time = 0;
    };

    bool eventFilter(QObject *watched, QEvent *event) override;
    bool dropsClick(const QMouseEvent &mouse);
    bool dropsKey(const QKeyEvent &key);

    const QWindow *m_window = nullptr;
    Click m_click;
    bool m_hasChanged = false;
    bool m_isDroppingClick = false;
    bool m_lastKeyWasReturn = false;
    QDeadlineTimer m_droppingReturns;
};
