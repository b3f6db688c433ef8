#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <optional>
#include <vector>

/// What a figure should reach, in the figure's unit.
struct Aim
{
    double limit;
    bool isLowerLimit = false;
};

inline Aim atMost(double limit)
{
    return {limit};
}

inline Aim atLeast(double limit)
{
    return {limit, true};
}

/// In milliseconds, at 60 frames a second.
inline constexpr double frameTime = 16;

/// Prints one line: the name, the value, its unit, the yardstick measured in the same run, the ratio of the two, the
/// aim, and whether it was met.
inline void printFigure(const char *name, double value, const char *unit, double yardstick, std::optional<Aim> aim)
{
    std::printf("%s\t%.3g\t%s\t%.3g\t%.2f\t", name, value, unit, yardstick, value / yardstick);
    if (aim) {
        const bool isMet = aim->isLowerLimit ? value >= aim->limit : value <= aim->limit;
        std::printf("%s %.3g\t%s\n", aim->isLowerLimit ? ">=" : "<=", aim->limit, isMet ? "met" : "missed");
    } else {
        std::printf("-\t-\n");
    }
    std::fflush(stdout);
}

/// The middle value, because a busy machine makes some runs late.
inline double median(std::vector<double> values)
{
    std::ranges::sort(values);
    return values[values.size() / 2];
}

inline double millisecondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// The milliseconds that this thread has worked. Others that are busy on the same machine don't count.
inline double workingTime()
{
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1'000 + double(time.tv_nsec) / 1'000'000;
}
