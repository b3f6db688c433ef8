#include "commands.h"
#include "repositories.h"
#include "Scratch.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

static bool isLeftOver(const fs::path &path)
{
    struct stat status;
    if (!path.filename().string().starts_with(scratchName) || lstat(path.c_str(), &status) != 0 ||
        !S_ISDIR(status.st_mode) || status.st_uid != getuid())
        return false;
    const Descriptor folder(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    return flock(folder.number(), LOCK_EX | LOCK_NB) == 0;
}

int tidy(const Options &options)
{
    std::error_code unreadable;
    if (!options.scratchIn.empty())
        for (const fs::directory_entry &entry : fs::directory_iterator(options.scratchIn, unreadable))
            if (isLeftOver(entry.path()))
                const Scratch removed(entry.path(), true);
    // To hold a placeholder and let it go removes it, unless it is in use.
    for (const std::string &project : options.projects)
        if (fs::is_directory(project + "/.git", unreadable))
            const Placeholder removed(project + "/.git");
    return 0;
}
