#pragma once

#include "base/Task.h"

class GitRepository;
struct Core;

/// A repository inside another project can be the agent's work, and names the hooks and filters that git runs outside
/// the sandbox. This is what the user should know before that. Empty when there are none.
Task<QString> warningOfPrograms(const Core &core, const GitRepository &repository);
