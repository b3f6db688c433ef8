#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <vector>

/// Prints one line: the name, the value, its unit, the yardstick measured in the same run, and how many times it the
/// value is.
inline void printFigure(const char *name, double value, const char *unit, double yardstick)
{
    std::printf("%s\t%.3g\t%s\t%.3g\t%.2f\n", name, value, unit, yardstick, value / yardstick);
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
