#pragma once

#include <map>
#include <string>
#include <sys/types.h>
#include <utility>
#include <vector>

/// The command line that README.md describes.
struct Options
{
    std::string command;
    /// One, or any number for `tidy`.
    std::vector<std::string> projects;
    std::string scratch;
    std::vector<std::string> readOnly;
    /// The scratch folder of the program's commands, when they get walls of their own.
    std::string commands;
    /// What the program writes and its commands may read.
    std::vector<std::string> shown;
    /// In the commands' own walls: the program's scratch folder.
    std::string programsScratch;
    /// Is mounted as /tmp and /var/tmp for both the program and its commands. Without it each of these is a tmpfs.
    std::string temporary;
    std::string scratchIn;
    bool removesScratch = false;
    bool hasLifeline = false;
    /// The socket to the process outside, for the step inside the sandbox.
    int outside = -1;
    /// For the last step before git: the files of its GitView, if it gets one, and the folders in which it can write.
    std::string view;
    std::vector<std::string> writable;
    /// With the null pointer that exec wants at its end.
    std::vector<char *> program;

    const std::string &project() const { return projects.front(); }
    /// The project, and its repository where that lies elsewhere: what is at the path when the walls are begun, by its
    /// device and its number there.
    std::map<std::string, std::pair<dev_t, ino_t>> folders;
    /// Relative to the project.
    std::vector<std::string> missingSubmodules;
};

/// The real path, so that what is judged, mounted and allowed is the same folder. Throws when there is none.
std::string resolvedFolder(const std::string &path);

/// Throws when the arguments are not what README.md says.
Options readOptions(int count, char **words);
