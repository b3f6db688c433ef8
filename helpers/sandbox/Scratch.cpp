#include "Scratch.h"

#include "checked.h"
#include "mounts.h"

#include <fcntl.h>
#include <filesystem>
#include <stdexcept>
#include <sys/file.h>

namespace fs = std::filesystem;

Scratch::Scratch(const std::string &path, bool isOurs)
    : m_path(path)
    , m_isOurs(isOurs)
    , m_folder(checked(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC), "scratch folder"))
{
    if (isOurs && !fs::path(path).filename().string().starts_with(scratchName))
        throw std::invalid_argument(path + " is no scratch folder");
    flock(m_folder.number(), LOCK_SH);
}

Scratch::~Scratch()
{
    // With full access the agent may have mounted somebody's files there. They would be removed, too.
    if (!m_isOurs || holdsMount(m_path))
        return;
    std::error_code ignored;
    // Some tools protect what they have downloaded from writing, and then it can't be removed.
    for (fs::recursive_directory_iterator entry(m_path, ignored), end; !ignored && entry != end;
        entry.increment(ignored))
        if (entry->symlink_status(ignored).type() == fs::file_type::directory)
            fs::permissions(entry->path(), fs::perms::owner_all, fs::perm_options::add, ignored);
    fs::remove_all(m_path, ignored);
}
