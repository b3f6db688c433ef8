#include "mounts.h"

#include "checked.h"

#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <linux/openat2.h>
#include <mntent.h>
#include <pwd.h>
#include <sys/mount.h>
#include <sys/syscall.h>

namespace fs = std::filesystem;

bool isInside(const std::string &path, const std::string &folder)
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

// All, or only those of one type.
static std::vector<std::string> mountPoints(std::string_view type = {})
{
    std::vector<std::string> folders;
    FILE *mounts = setmntent("/proc/self/mounts", "r");
    while (const mntent *mount = mounts ? getmntent(mounts) : nullptr)
        if (type.empty() || type == mount->mnt_type)
            folders.push_back(mount->mnt_dir);
    if (mounts)
        endmntent(mounts);
    return folders;
}

bool holdsMount(const std::string &folder)
{
    return std::ranges::any_of(mountPoints(), [&](const std::string &mount) { return isInside(mount, folder); });
}

static bool isInsideAny(const std::string &path, const std::vector<std::string> &folders)
{
    return std::ranges::any_of(folders, [&](const std::string &folder) { return isInside(path, folder); });
}

// Folders like /work or /data, which somebody has made beside those of the system.
static std::vector<fs::path> unknownFolders()
{
    // Of other package managers.
    static constexpr const char *packages[] = {"/gnu", "/nix", "/snap"};
    std::vector<fs::path> folders;
    for (const auto &entry : fs::directory_iterator("/"))
        if (!isOfTheSystem(entry.path()) && std::ranges::count(packages, entry.path()) == 0)
            folders.push_back(entry.path());
    return folders;
}

// Where people and services keep files: some known folders, and what is mounted anywhere else.
static std::vector<std::string> usersFolders()
{
    std::vector<std::string> mounts = mountPoints();
    std::erase_if(mounts, isOfTheSystem);
    // In the folder of another system, as builders of packages have one, each process would find itself.
    for (const std::string &processes : mountPoints("proc"))
        if (!isInside(processes, "/proc"))
            mounts.push_back(processes);
    std::vector<fs::path> known = unknownFolders();
    known.insert(known.end(), {"/var/mail", "/var/tmp", "/var/www", "/etc/ssl/private"});
    const passwd *user = getpwuid(getuid());
    // Some accounts have a folder of the system for their home, which is not theirs to write in. Root may write
    // anywhere.
    if (user && (!isOfTheSystem(user->pw_dir) || (getuid() != 0 && access(user->pw_dir, W_OK) == 0)))
        known.push_back(user->pw_dir);

    // Nothing on these mounts is looked at, also through a link: a single one that doesn't answer would hold up every
    // sandbox.
    std::vector<std::string> folders = mounts;
    std::error_code missing;
    for (fs::path folder : known) {
        if (!isInsideAny(folder, mounts))
            if (const fs::path target = fs::read_symlink(folder, missing); !missing)
                folder = (folder.parent_path() / target).lexically_normal();
        if (!isInsideAny(folder, mounts))
            if (const fs::path real = fs::canonical(folder, missing); !missing && fs::is_directory(real, missing))
                folders.push_back(real);
    }

    // Each only once, and nothing inside another: it is gone already.
    std::ranges::sort(folders);
    std::vector<std::string> outermost;
    for (const std::string &folder : folders)
        if (!isInsideAny(folder, outermost))
            outermost.push_back(folder);
    return outermost;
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

// The outermost first.
static std::vector<std::string> foldersBetween(const std::string &outer, const std::string &inner)
{
    std::vector<std::string> folders;
    for (std::size_t end = outer.size(); (end = inner.find('/', end + 1)) != std::string::npos;)
        folders.push_back(inner.substr(0, end));
    return folders;
}

// Of the folders for temporary files, those that only lead to something given. They get a tmpfs of their own, in which
// nothing can be changed: if such a folder were moved away, another could be made in its place.
static std::vector<std::string> leadingFolders(const std::vector<std::string> &given)
{
    std::vector<std::string> leading;
    for (const std::string &path : given)
        for (const char *outer : {"/tmp", "/var/tmp"})
            if (const auto between = foldersBetween(outer, path); path.starts_with(outer + std::string("/")) &&
                                                                  !between.empty() && !isInsideAny(between[0], given) &&
                                                                  !isInsideAny(between[0], leading))
                leading.push_back(between[0]);
    return leading;
}

bool isForRootAlone(const std::string &path)
{
    std::error_code gone;
    const fs::file_status status = fs::symlink_status(path, gone);
    // Whoever can't enter a folder reads nothing in it, whatever its files say.
    const fs::perms needed = fs::is_directory(status) ? fs::perms::others_exec : fs::perms::others_read;
    return (fs::is_directory(status) || fs::is_regular_file(status)) &&
           (status.permissions() & needed) == fs::perms::none;
}

// One may vanish meanwhile, as when packages are installed, and the others must be found all the same.
static void findWhatIsForRootAlone(
    const fs::path &folder, const std::vector<std::string> &given, std::vector<std::string> &found)
{
    std::error_code gone;
    for (const auto &entry : fs::directory_iterator(folder, gone)) {
        const std::string path = entry.path();
        const bool holdsGiven =
            std::ranges::any_of(given, [&](const std::string &word) { return isInside(word, path); });
        if (isForRootAlone(path) && !holdsGiven)
            found.push_back(path);
        else if (fs::is_directory(entry.symlink_status(gone)))
            findWhatIsForRootAlone(path, given, found);
    }
}

FileView viewOfFiles(const Options &options)
{
    std::vector<std::string> given;
    const auto give = [&](std::initializer_list<std::string> words) { given.insert(given.end(), words); };
    const std::string self = fs::read_symlink("/proc/self/exe");
    give({"--ro-bind", self, innerStep, "--ro-bind", self, innerShell});
    if (!options.programsScratch.empty())
        give({"--tmpfs", options.programsScratch});
    give({"--bind", options.project(), options.project(), "--bind", options.scratch, options.scratch});
    // One that is missing is only missed by whoever wants to use it.
    for (const std::string &path : options.readOnly) {
        // A mount point can't be moved away, and what leads to one in the project must stay, too.
        if (isInside(path, options.project()))
            for (const std::string &folder : foldersBetween(options.project(), path))
                give({"--bind-try", folder, folder});
        give({"--ro-bind-try", path, path});
    }
    for (const auto &[folder, number] : options.folders)
        if (folder != options.project())
            give({"--ro-bind", folder, folder});

    FileView view;
    view.mounts = {"--ro-bind", "/", "/", "--dev", "/dev", "--proc", "/proc",
        // As root the kernel's settings could be written here, and some of them name programs that it starts.
        "--remount-ro", "/proc"};
    const auto add = [&](const std::vector<std::string> &words) {
        view.mounts.insert(view.mounts.end(), words.begin(), words.end());
    };
    if (getuid() == 0)
        findWhatIsForRootAlone("/etc", given, view.hidden);
    std::vector<std::string> used;
    for (const std::string &folder : usersFolders()) {
        // A project can hold one of these folders, and is shown whole.
        if (isInsideAny(folder, given))
            continue;
        const bool isUsed = isForTemporaryFiles(folder) ||
                            std::ranges::any_of(given, [&](const std::string &word) { return isInside(word, folder); });
        (isUsed ? used : view.hidden).push_back(folder);
    }
    for (const std::string &folder : used) {
        if (isForTemporaryFiles(folder) && !options.temporary.empty())
            add({"--bind", options.temporary, folder});
        else
            add({"--tmpfs", folder});
    }
    const std::vector<std::string> leading = leadingFolders(given);
    for (const std::string &folder : leading)
        add({"--tmpfs", folder});
    add(given);
    // Now that all mount points are made.
    for (const std::string &folder : leading)
        add({"--remount-ro", folder});
    if (!options.programsScratch.empty())
        add({"--remount-ro", options.programsScratch});
    for (const std::string &folder : used)
        if (!isForTemporaryFiles(folder))
            add({"--remount-ro", folder});
    return view;
}

Descriptor openWithoutLinks(const std::string &path)
{
    open_how how = {};
    how.flags = O_PATH | O_DIRECTORY | O_CLOEXEC;
    how.resolve = RESOLVE_NO_SYMLINKS;
    return Descriptor(checked(syscall(SYS_openat2, AT_FDCWD, path.c_str(), &how, sizeof how), path.c_str()));
}

bool mountOver(const Descriptor &target, const Descriptor &source, std::uint64_t attributes)
{
    const Descriptor copy(
        open_tree(source.number(), "", AT_EMPTY_PATH | AT_RECURSIVE | OPEN_TREE_CLONE | unsigned(OPEN_TREE_CLOEXEC)));
    mount_attr set = {};
    set.attr_set = attributes;
    return (attributes == 0 || mount_setattr(copy.number(), "", AT_EMPTY_PATH | AT_RECURSIVE, &set, sizeof set) == 0) &&
           move_mount(copy.number(), "", target.number(), "", MOVE_MOUNT_F_EMPTY_PATH | MOVE_MOUNT_T_EMPTY_PATH) == 0;
}
