#pragma once

#include "Options.h"

/// A Landlock domain for this process and all that it starts, beside the mounts. It shuts what they leave open: files
/// behind inherited descriptors, named pipes of system services, the memory and environment of processes outside it.

/// True when the kernel has what these functions need.
bool hasLandlock();

/// For the program: what it may read, write and run.
void enterLandlock(const Options &options);

/// For each command of the program: one more domain that takes nothing from it but a look into the processes that were
/// there before it, and those into it.
void enterOwnDomain();

/// For git and its filters: nothing can be written but in these folders, not even a named pipe.
void refuseToWrite(const std::vector<std::string> &exceptions);
