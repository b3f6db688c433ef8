#pragma once

#include <set>
#include <string>
#include <string_view>

/// What the name of a file or folder tells of it. Paths are relative to the project.

/// It promises a secret. src/engine/files/SecretNames and resources/tools/brindlark-git know the same names.
bool isSecret(const std::string &path);
/// Build tools load it when they find it, and give up when it can't be read.
bool isLoadedByTools(std::string_view path);

/// The agent runs the plugins that these hold or name, whatever its configuration says. It looks for them in the
/// project's folder and in all folders above.
inline constexpr std::string_view agentSettings[] = {".opencode", "opencode.json", "opencode.jsonc"};
/// The agent hands the nearest of these to the model whenever it reads a file, wherever a link leads and however large
/// it is. The skills it reads at its start.
bool isInstructions(std::string_view path);

/// Git takes a folder for a repository by the names in it. One can lead to another, whose settings count.
inline constexpr std::string_view partsOfRepositories[] = {".git", "HEAD", "commondir", "objects", "refs"};
bool isRepository(const std::set<std::string> &parts);
bool isInRepository(const std::string &path);

/// Watching so many folders would use up the system's limit. Git keeps objects also for submodules and for git-lfs.
bool isTooLargeToWatch(const std::string &path);
