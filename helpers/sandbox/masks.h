#pragma once

#include "Options.h"
#include "platform/Descriptor.h"

#include <string>
#include <sys/types.h>
#include <vector>

/// Starts a process that covers, in the view of the program in the sandbox, what it must not touch in the project:
/// files whose names promise a secret can't be opened, repositories can't be changed, and the agent finds no plugins.
///
/// No mount option can say ".env*", and a cover is lost when a program outside replaces the file, as editors do when
/// they save. So the process stays and covers again. In the moment between an agent that waits for it can read the
/// file. In node_modules only the files are covered that lie there at the start, because watching all of its folders
/// would use up the system's limit.
///
/// It also empties the hidden folders, without a look at them. It writes a byte to `ready` when everything is covered,
/// and ends with the sandbox, whose first process is `inside`.
pid_t startMasks(const Options &options, const std::vector<std::string> &hidden, pid_t inside, const Descriptor &ready);
