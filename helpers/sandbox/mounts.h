#pragma once

#include "Options.h"

/// How bubblewrap builds the files that a sandboxed program sees: the system's own to read, the users' folders empty,
/// and in them what the program is given.
std::vector<std::string> mountOptions(const Options &options);

/// The folders in which the program may change something.
std::vector<std::string> writableFolders(const Options &options);

/// True when something is mounted at the folder or below it.
bool holdsMount(const std::string &folder);

/// Where our own program lies in the sandbox: for the last step before the program, and as the shell of its commands.
inline constexpr const char *innerStep = "/run/step";
inline constexpr const char *innerShell = "/run/shell";
