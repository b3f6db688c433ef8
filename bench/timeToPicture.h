#pragma once

#include "bench/Figures.h"

#include <QQuickWindow>
#include <QSignalSpy>
#include <QTest>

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

/// Prints how long the picture after a step takes: the median of 30 steps.
inline void printSteps(
    QQuickWindow *window, const char *name, const std::function<void(int)> &step, Aim aim = atMost(frameTime))
{
    std::vector<double> times;
    for (int i = 0; i < 30; ++i) {
        times.push_back(timeToPicture(window, [&] { step(i); }));
        QTest::qWait(20);
    }
    printFigure(name, median(times), "ms", frameTime, aim);
}
