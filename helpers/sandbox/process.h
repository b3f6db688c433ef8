#pragma once

#include <functional>
#include <sys/types.h>
#include <vector>

/// Starts a process that does this work and is gone when we are. It never comes back into the code of its parent.
pid_t startProcess(const std::function<void()> &work);

/// Ends at SIGTERM again, which our own processes ignore because they have others to end.
void hearSignals();

/// Becomes the program. Throws when it can't be run.
void become(const char *path, const std::vector<char *> &words);

/// Gives up standard input and output, so that the other side sees at once when the program has closed them.
void leaveStreams();
