#pragma once

#include "Caller.h"
#include "Options.h"

/// The subcommands. Each returns the exit status.

int runWalled(Options options, Caller &caller);
/// The last step before the program, once the mounts are made.
int runInside(const Options &options);
/// The shell of the program's commands.
int runShell(char **words);
int runOpen(const Options &options, Caller &caller);
int check(const Options &options);
int tidy(const Options &options);
