#pragma once

#include "bench/Figures.h"

#include <QQuickWindow>
#include <QSignalSpy>

#include <functional>

/// From an act to the next frame. In working time, because the window waits a moment before each frame.
inline double timeToPicture(QQuickWindow *window, const std::function<void()> &act)
{
    QSignalSpy frames(window, &QQuickWindow::frameSwapped);
    const double start = workingTime();
    act();
    if (!frames.wait())
        qFatal("Nothing was drawn.");
    return workingTime() - start;
}
