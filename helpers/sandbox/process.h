#pragma once

#include "platform/Descriptor.h"

#include <functional>
#include <string>
#include <sys/types.h>
#include <vector>

/// Forks a child that does this work and dies with us. It never returns into the code of its parent.
pid_t startProcess(const std::function<void()> &work);

/// Restores the default action of SIGTERM, which our own processes ignore because they have others to end.
void hearSignals();

/// Calls exec. Throws when it can't be run.
void become(const char *path, const std::vector<char *> &words);

std::vector<pid_t> allProcesses();

/// True when none of its threads runs, or waits for a processor or a disk.
bool isIdle(pid_t process);

/// Until the other side has closed it.
std::string readToEnd(const Descriptor &stream);

/// Closes standard input and output, so that the other side sees at once when the program has closed them.
void leaveStreams();
