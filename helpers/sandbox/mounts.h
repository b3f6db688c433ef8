#pragma once

#include "Options.h"
#include "platform/Descriptor.h"

#include <cstdint>

/// The files that a sandboxed program sees: the system's own to read, the users' folders empty, and in them what the
/// program is given.
struct FileView
{
    /// Options for bubblewrap.
    std::vector<std::string> mounts;
    /// Folders and files of which the program is given nothing. startMasks() empties them: bubblewrap looks at a folder
    /// before it mounts there, and would wait for a network that has gone. It also fails when one has vanished.
    std::vector<std::string> hidden;
};

FileView viewOfFiles(const Options &options);

/// True for a file or folder that would show root, for instance, the passwords of all users.
bool isForRootAlone(const std::string &path);

/// The folders in which the program may change something.
std::vector<std::string> writableFolders(const Options &options);

/// True also for the folder itself.
bool isInside(const std::string &path, const std::string &folder);

/// True when something is mounted at the folder or below it.
bool holdsMount(const std::string &folder);

/// Fails when the path leads through a link.
Descriptor openWithoutLinks(const std::string &path);

/// Mounts one file or folder over another, or over itself, with these MOUNT_ATTR flags. By descriptors: a path could
/// mean something else by now.
bool mountOver(const Descriptor &target, const Descriptor &source, std::uint64_t attributes);

/// Where our own program lies in the sandbox: for the last step before the program, and as its shell.
inline constexpr const char *innerStep = "/run/step";
inline constexpr const char *innerShell = "/run/shell";
