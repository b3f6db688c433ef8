#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <sys/types.h>
#include <vector>

/// Forks a child that does this work and dies with us. It never returns into the code of its parent.
pid_t startProcess(const std::function<void()> &work);

/// Restores the default action of SIGTERM, which our own processes ignore because they have others to end, and lets all
/// signals through.
void hearSignals();

/// Calls exec. Throws when it can't be run.
void become(const char *path, const std::vector<char *> &words);

/// The processes or threads that such a folder of /proc lists.
std::vector<pid_t> numbersIn(const std::string &folder);
std::vector<pid_t> allProcesses();
std::vector<pid_t> threadsOf(pid_t process);

/// The letter in /proc/PID/stat. X when it has ended.
char stateOf(pid_t process, pid_t thread);
/// True when each of its threads is in one of these states.
bool isInState(pid_t process, std::string_view letters);

/// True when none of its threads runs, or waits for a processor or a disk.
bool isIdle(pid_t process);

/// Closes standard input and output, so that the other side sees at once when the program has closed them.
void leaveStreams();
