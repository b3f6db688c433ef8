#pragma once

#include <QObject>
#include <QPointF>

class QMouseEvent;
class QWindow;

/// Drops the second half of a double click whose first half has opened or closed a layer, such as a popup.
///
/// It would press whatever has come under the pointer: "Allow once" in the details of a request, or a choice of the
/// card below a menu.
class SecondClicks : public QObject
{
public:
    /// Lives as long as the window.
    explicit SecondClicks(QWindow *window);

    void noteLayerChange() { m_layersHaveChanged = true; }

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
    bool m_layersHaveChanged = false;
    bool m_isDropping = false;
};
