#pragma once

#include "Caller.h"
#include "Options.h"

/// The subcommands. Each returns the exit status.

int runWalled(Options options, Caller &caller);
/// The last step before the program, once the mounts are made.
int runInside(const Options &options);
/// What the program takes for its shell.
int runShell(char **words);
/// Runs what that one hands over, behind the commands' own walls.
int runCommands();
/// Git, where nobody has asked it to run a program.
int runGit(const Options &options);
/// The last step before it, behind its walls.
int runGitInside(const Options &options);
/// Git without walls, which no link can lead out of the project.
int runConfined(const Options &options);
/// What it takes for a filter, or for ssh.
int runFilter(const Options &options);
/// Whether a running command of the agent could change a repository's settings.
int runReach(const Options &options);
int runOpen(const Options &options, Caller &caller);
int check(const Options &options);
int tidy(const Options &options);
