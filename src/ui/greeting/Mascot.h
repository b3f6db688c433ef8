#pragma once

#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// The little robot at one moment of its loop of twelve seconds. It rests at 0. See BrindlarkGreeting.
class Mascot : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double seconds MEMBER m_seconds NOTIFY secondsChanged)
    /// Its eyes rest for the next moment, so all that moves is slow.
    Q_PROPERTY(bool onlyBreathes READ onlyBreathes NOTIFY secondsChanged)

public:
    Mascot();

    bool onlyBreathes() const;

    void paint(QPainter *painter) override;

signals:
    void secondsChanged();

private:
    double m_seconds = 0;
};
