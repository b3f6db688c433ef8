#pragma once

#include <chrono>
#include <sys/types.h>

/// Between SIGTERM and SIGKILL.
inline constexpr std::chrono::seconds graceTime(1);

/// Ends everything that descends from this process and gives the exit status of the program among it, which may have
/// ended before.
int endAll(pid_t program, std::chrono::milliseconds grace = graceTime);

/// Ends all descendants in its destructor, so that none runs when their folders are removed, also after a failure.
struct EndOfAll
{
    ~EndOfAll() { endAll(0, std::chrono::milliseconds(0)); }
};

/// Ends the program and nothing else.
int endAlone(pid_t program);

/// Reaps all other children that end before it. The processes that they leave behind become ours.
void reapAllBut(pid_t program);

/// The status as a shell would have it.
int exitStatus(int waited);
