#include "commands.h"
#include "mounts.h"
#include "process.h"
#include "repositories.h"

#include <algorithm>
#include <climits>
#include <fcntl.h>
#include <fstream>
#include <iostream>
#include <sys/statvfs.h>

// Of the first process behind the commands' walls, and of its copies, which each keep one of them. Else it's empty.
static std::string projectOfCommands(pid_t process)
{
    std::ifstream file("/proc/" + std::to_string(process) + "/cmdline");
    std::string words(2 * PATH_MAX, '\0');
    file.read(words.data(), std::streamsize(words.size()));
    words.resize(std::size_t(file.gcount()));
    const std::string beginning = std::string(innerStep) + '\0' + "commands" + '\0' + "--project" + '\0';
    return words.starts_with(beginning) ? words.substr(beginning.size(), words.size() - beginning.size() - 1) : "";
}

static bool canWrite(pid_t process, const std::string &folder)
{
    const Descriptor seen(
        open(("/proc/" + std::to_string(process) + "/root" + folder).c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
    struct statvfs disk = {};
    return seen.isOpen() && fstatvfs(seen.number(), &disk) == 0 && !(disk.f_flag & ST_RDONLY);
}

int runReach(const Options &options)
{
    // One that has no repository may lie in another that has.
    std::vector<std::string> folders = {options.project()};
    if (std::filesystem::exists(options.project() + "/.git"))
        if (const std::optional<Repository> repository = findRepository(options.project()))
            folders = {repository->shared, repository->own};
    for (const pid_t process : allProcesses()) {
        const std::string project = projectOfCommands(process);
        const auto isReached = [&](const std::string &folder) { return canWrite(process, folder); };
        if (!project.empty() && std::ranges::any_of(folders, isReached)) {
            std::cout << project;
            return 1;
        }
    }
    return 0;
}
