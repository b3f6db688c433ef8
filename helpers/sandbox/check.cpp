#include "commands.h"
#include "landlock.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <iostream>
#include <sys/mman.h>

// Sets up the whole sandbox around a program that does nothing. What was said about a failure comes back.
static bool tryWalls(bool hasLifeline, std::string &complaint)
{
    std::string scratch = std::filesystem::temp_directory_path() / "morvik-XXXXXX";
    if (!mkdtemp(scratch.data()))
        return false;
    const std::string project = scratch + "/project";
    std::filesystem::create_directory(project);

    const Descriptor complaints(memfd_create("complaints", MFD_CLOEXEC));
    const Descriptor errors(dup(STDERR_FILENO));
    dup2(complaints.number(), STDERR_FILENO);
    std::array words = {std::string("brindlark-sandbox"), std::string("walled"), std::string("--project"), project,
        std::string("--scratch"), scratch, std::string("--remove-scratch"), std::string("--"),
        std::string("/bin/true")};
    std::array<char *, words.size() + 1> pointers = {};
    std::ranges::transform(words, pointers.begin(), [](std::string &word) { return word.data(); });
    const Options walled = readOptions(int(words.size()), pointers.data());
    const int status = Caller::serve(hasLifeline, [&](Caller &caller) { return runWalled(walled, caller); });
    dup2(errors.number(), STDERR_FILENO);

    std::array<char, 2000> bytes;
    complaint.assign(
        bytes.data(), std::size_t(std::max<ssize_t>(pread(complaints.number(), bytes.data(), bytes.size(), 0), 0)));
    return status == 0;
}

int check(const Options &options)
{
    std::string complaint;
    if (access("/usr/bin/bwrap", X_OK) != 0)
        std::cerr << "The sandbox for the agent needs the package bubblewrap, which is not installed.\n";
    else if (!hasLandlock())
        std::cerr << "The sandbox for the agent needs Landlock, which this system's kernel does not offer.\n";
    else if (!tryWalls(options.hasLifeline, complaint))
        std::cerr << "This system does not allow the sandbox that keeps the agent inside your project: it needs user "
                     "namespaces.\n"
                  << complaint;
    else
        return 0;
    return 1;
}
