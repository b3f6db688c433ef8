#pragma once

#include <functional>
#include <sys/types.h>
#include <vector>

/// Forks a child that does this work and dies with us. It never returns into the code of its parent.
pid_t startProcess(const std::function<void()> &work);

/// Restores the default action of SIGTERM, which our own processes ignore because they have others to end, and lets all
/// signals through.
void hearSignals();

/// Calls exec. Throws when it can't be run.
void become(const char *path, const std::vector<char *> &words);

std::vector<pid_t> allProcesses();
std::vector<pid_t> threadsOf(pid_t process);

/// True when none of its threads runs, or waits for a processor or a disk.
bool isIdle(pid_t process);

/// True when a signal has stopped all of its threads, or it has ended.
bool isStopped(pid_t process);

/// Closes standard input and output, so that the other side sees at once when the program has closed them.
void leaveStreams();
