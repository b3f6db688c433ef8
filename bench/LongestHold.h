#pragma once

#include "bench/Figures.h"

#include <QAbstractEventDispatcher>

/// The longest that the main thread has worked without a pause while this lives, in milliseconds.
class LongestHold : public QObject
{
public:
    LongestHold()
    {
        const auto lap = [this] {
            const double now = workingTime();
            m_longest = std::max(m_longest, now - std::exchange(m_lapStart, now));
        };
        connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, this, lap);
        connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, lap);
    }

    double value() const { return m_longest; }

private:
    double m_lapStart = workingTime();
    double m_longest = 0;
};
