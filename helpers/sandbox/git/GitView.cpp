#include "GitView.h"

#include "checked.h"
#include "mounts.h"

#include <cstdlib>
#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>

/// Each system has this folder, git has no other use for it, and nobody can keep a project there.
static constexpr const char *place = "/sys/module";

GitView::GitView(const std::string &folder) : m_repository(findRepository(folder))
{
    const std::filesystem::path real = std::filesystem::canonical(folder);
    m_files = m_repository ? m_repository->files : real.string();
    m_folder = place / real.lexically_relative(m_files);
}

std::vector<char *> GitView::prepare(std::vector<char *> git)
{
    // Nobody has a repository there.
    setenv("GIT_DIR", m_repository ? m_repository->own.c_str() : "/dev/null", 1);
    setenv("GIT_WORK_TREE", place, 1);
    static char option[] = "-C";
    git.insert(git.begin() + 1, {option, m_folder.data()});
    return passOverOwners(std::move(git));
}

std::vector<char *> GitView::passOverOwners(std::vector<char *> git) const
{
    struct stat status;
    static char option[] = "-c", setting[] = "core.checkStat=minimal";
    if (getuid() != 0 && stat(m_files.c_str(), &status) == 0 &&
        (status.st_uid != getuid() || status.st_gid != getgid()))
        git.insert(git.begin() + 1, {option, setting});
    return git;
}

void GitView::mount(const std::string &files)
{
    const Descriptor target(checked(open(place, O_PATH | O_CLOEXEC), place));
    checked(mountOver(target, openWithoutLinks(files), MOUNT_ATTR_NOSYMFOLLOW) ? 0 : -1, place);
}

static void write(const char *path, const std::string &text)
{
    const Descriptor file(checked(open(path, O_WRONLY | O_CLOEXEC), path));
    checked(write(file.number(), text.data(), text.size()), path);
}

bool enterOwnMounts()
{
    const std::string user = std::to_string(getuid()), group = std::to_string(getgid());
    const bool isRoot = getuid() == 0;
    if (unshare(CLONE_NEWNS | (isRoot ? 0 : CLONE_NEWUSER)) != 0)
        return false;
    if (!isRoot) {
        write("/proc/self/setgroups", "deny");
        write("/proc/self/uid_map", user + ' ' + user + " 1");
        write("/proc/self/gid_map", group + ' ' + group + " 1");
    }
    checked(::mount(nullptr, "/", nullptr, MS_REC | MS_SLAVE, nullptr), "mounts");
    return true;
}
