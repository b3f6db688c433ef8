#pragma once

#include "platform/DesktopAnimations.h"

#include <qqmlintegration.h>
#include <QTimer>

/// Whether views may move. The durations of `Look` follow it; an animation that repeats asks by itself.
class Motion : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool reduced READ isReduced NOTIFY reducedChanged)
    /// No window has had a key, a click or a move of the mouse for a while. What moves only to please stands still
    /// then, and carets stay lit, because a program that is left alone should let the computer sleep.
    Q_PROPERTY(bool resting READ isResting NOTIFY restingChanged)

public:
    Motion();

    bool isReduced() const { return !m_animations.areOn(); }
    bool isResting() const { return m_isResting; }

signals:
    void reducedChanged();
    void restingChanged();

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    void setResting(bool isResting);

    DesktopAnimations m_animations;
    QTimer m_quiet{this};
    bool m_isResting = false;
};
