#include "mounts.h"

#include "repositories.h"

#include <algorithm>
#include <filesystem>
#include <mntent.h>
#include <pwd.h>
#include <unistd.h>

namespace fs = std::filesystem;

static bool isInside(const std::string &path, const std::string &folder)
{
    return path == folder || path.starts_with(folder + '/');
}

// The system's own folders stay readable. What else is mounted somewhere is a disk, a stick or a share of the user.
static bool isOfTheSystem(const std::string &path)
{
    static constexpr const char *folders[] = {
        "/bin", "/boot", "/dev", "/etc", "/lib", "/lib32", "/lib64", "/opt", "/proc", "/sbin", "/sys", "/usr", "/var"};
    return path == "/" || std::ranges::any_of(folders, [&](const char *folder) { return isInside(path, folder); });
}

static std::vector<std::string> mountPoints()
{
    std::vector<std::string> folders;
    FILE *mounts = setmntent("/proc/self/mounts", "r");
    while (const mntent *mount = mounts ? getmntent(mounts) : nullptr)
        folders.push_back(mount->mnt_dir);
    if (mounts)
        endmntent(mounts);
    return folders;
}

bool holdsMount(const std::string &folder)
{
    return std::ranges::any_of(mountPoints(), [&](const std::string &mount) { return isInside(mount, folder); });
}

static std::vector<std::string> emptyFolders()
{
    std::vector<std::string> folders = {
        "/home", "/root", "/run", "/media", "/mnt", "/srv", "/tmp", "/var/tmp", "/etc/ssl/private"};
    const passwd *user = getpwuid(getuid());
    // Some accounts have a folder of the system for their home, which is not theirs to write in. Root may write
    // anywhere.
    if (user && (!isOfTheSystem(user->pw_dir) || (getuid() != 0 && access(user->pw_dir, W_OK) == 0)))
        folders.push_back(user->pw_dir);
    std::ranges::copy_if(
        mountPoints(), std::back_inserter(folders), [](const std::string &mount) { return !isOfTheSystem(mount); });

    // Each only once, and nothing inside another: it is gone already.
    std::vector<std::string> resolved;
    std::error_code missing;
    for (const std::string &folder : folders)
        if (const fs::path path = fs::canonical(folder, missing); !missing && fs::is_directory(path, missing))
            resolved.push_back(path);
    std::ranges::sort(resolved);
    std::vector<std::string> empty;
    for (const std::string &folder : resolved)
        if (std::ranges::none_of(empty, [&](const std::string &outer) { return isInside(folder, outer); }))
            empty.push_back(folder);
    return empty;
}

// Many tools insist on writing here. It is memory of their own, gone at the end.
static bool isForTemporaryFiles(const std::string &folder)
{
    return folder == "/tmp" || folder == "/var/tmp";
}

std::vector<std::string> writableFolders(const Options &options)
{
    return {options.project(), options.scratch, "/tmp", "/var/tmp", "/dev"};
}

std::vector<std::string> mountOptions(const Options &options)
{
    std::vector<std::string> mounts = {"--ro-bind", "/", "/", "--dev", "/dev", "--proc", "/proc",
        // As root the kernel's settings could be written here, and some of them name programs that it starts.
        "--remount-ro", "/proc"};
    const auto add = [&](std::initializer_list<std::string> words) { mounts.insert(mounts.end(), words); };

    const std::vector<std::string> empty = emptyFolders();
    for (const std::string &folder : empty)
        add({"--tmpfs", folder});
    const std::string self = fs::read_symlink("/proc/self/exe");
    add({"--ro-bind", self, innerStep, "--ro-bind", self, innerShell});
    add({"--bind", options.project(), options.project(), "--bind", options.scratch, options.scratch});
    // One that is missing is only missed by whoever wants to use it.
    for (const std::string &path : options.readOnly)
        add({"--ro-bind-try", path, path});
    for (const std::string &folder : repositoryElsewhere(options.project()))
        add({"--ro-bind", folder, folder});
    // Now that all mount points are made. A project can hold one of these folders, and is shown whole.
    for (const std::string &folder : empty)
        if (!isForTemporaryFiles(folder) && !isInside(folder, options.project()))
            add({"--remount-ro", folder});
    return mounts;
}
