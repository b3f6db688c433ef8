#pragma once

#include "base/Task.h"

#include <QObject>

/// What only the window knows of whoever may be looking at a banner, and the clock by which their time is counted.
class Audience : public QObject
{
public:
    using QObject::QObject;

    /// The window is on the screen, and no sheet or alert lies over it.
    virtual bool canSee() const = 0;
    /// The window is the active one, and has had a key, the pointer or the wheel within the last minute.
    virtual bool isAttentive() const = 0;
    /// Waits for a whole second.
    virtual Task<> nextSecond() = 0;
};
