#pragma once

#include "platform/DesktopAnimations.h"

#include <qqmlintegration.h>

/// Whether views may move. The durations of `Look` follow it; an animation that repeats asks by itself.
class Motion : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool reduced READ isReduced NOTIFY reducedChanged)

public:
    Motion() { connect(&m_animations, &DesktopAnimations::changed, this, &Motion::reducedChanged); }

    bool isReduced() const { return !m_animations.areOn(); }

signals:
    void reducedChanged();

private:
    DesktopAnimations m_animations;
};
