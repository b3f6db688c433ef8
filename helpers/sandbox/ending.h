#pragma once

#include <sys/types.h>

/// Ends everything that descends from this process and gives the exit status of the program among it, which may have
/// ended before. Everything gets SIGTERM, and SIGKILL after a second.
int endAll(pid_t program);

/// The same for the program alone.
int endAlone(pid_t program);

/// The status as a shell would have it.
int exitStatus(int waited);
