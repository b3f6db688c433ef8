#include "covers.h"

#include "checked.h"
#include "mounts.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/mount.h>
#include <sys/syscall.h>

static constexpr std::uint64_t harmless = MOUNT_ATTR_RDONLY | MOUNT_ATTR_NODEV | MOUNT_ATTR_NOEXEC | MOUNT_ATTR_NOSUID;

// Where covers are made. Inside the sandbox it is a tmpfs.
static constexpr const char *coverSources = "/dev/shm";

dev_t deviceOfCovers()
{
    struct stat status;
    checked(stat(coverSources, &status), "covers");
    return status.st_dev;
}

void hide(const std::string &path)
{
    int result = mount("hidden", path.c_str(), "tmpfs", MS_RDONLY | MS_NOSUID | MS_NODEV, "mode=755");
    if (result != 0 && errno == ENOTDIR)
        result = mount("/dev/null", path.c_str(), nullptr, MS_BIND, nullptr);
    // It can be gone by now. Where we can't come, the program inside can't either.
    if (result != 0 && errno != ENOENT && errno != EACCES)
        checked(result, path.c_str());
}

void hideContent(const Descriptor &folder)
{
    if (fchdir(folder.number()) == 0)
        mount("hidden", ".", "tmpfs", MS_RDONLY, nullptr);
}

static void cover(const Descriptor &target, const Descriptor &source, std::uint64_t attributes)
{
    // Somebody inside may have made so many secrets that the next real one would stay open.
    if (!mountOver(target, source, attributes) && errno == ENOSPC)
        checked(-1, "no more covers");
}

void makeReadOnly(const Descriptor &entry)
{
    cover(entry, entry, MOUNT_ATTR_RDONLY);
}

void keepInPlace(const Descriptor &entry)
{
    cover(entry, entry, 0);
}

// Of the same size and time, so that git takes it for the same: or it could show no changes of the project.
static void coverWithFile(const Descriptor &file, const struct stat &status, std::string_view text, mode_t mode)
{
    std::string name = coverSources + std::string("/XXXXXX");
    const Descriptor source(checked(mkostemp(name.data(), O_CLOEXEC), "cover"));
    const timespec times[] = {status.st_atim, status.st_mtim};
    checked(write(source.number(), text.data(), text.size()), "cover");
    checked(fchmod(source.number(), mode), "cover");
    checked(ftruncate(source.number(), status.st_size), "cover");
    checked(futimens(source.number(), times), "cover");
    cover(file, source, harmless);
    // Only a file with a name can be mounted.
    unlink(name.c_str());
}

void coverWithComment(const Descriptor &file, const struct stat &status)
{
    std::string text = "# The sandbox hides what stands here.";
    // Beyond that no memory is used: somebody inside may have made thousands of large ones.
    text.resize(4096, '\n');
    coverWithFile(file, status, text, 0444);
}

void coverWithUnreadable(const Descriptor &file, const struct stat &status)
{
    coverWithFile(file, status, {}, 0);
}

void coverWithNothing(const Descriptor &entry, bool isFolder)
{
    std::string folder = coverSources + std::string("/XXXXXX");
    checked(mkdtemp(folder.data()) ? 0 : -1, "cover");
    const std::string source = isFolder ? folder : folder + "/link";
    if (!isFolder)
        checked(symlink("/hidden-by-the-sandbox", source.c_str()), "cover");
    cover(entry, Descriptor(checked(open(source.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC), "cover")), harmless);
    unlink(source.c_str());
    rmdir(folder.c_str());
}

void protectDevices()
{
    mount_attr readOnly = {};
    readOnly.attr_set = MOUNT_ATTR_RDONLY;
    for (const std::filesystem::directory_entry &entry : std::filesystem::directory_iterator("/dev")) {
        if (std::filesystem::is_character_file(entry.symlink_status()))
            checked(
                syscall(SYS_mount_setattr, AT_FDCWD, entry.path().c_str(), 0, &readOnly, sizeof readOnly), "device");
    }
}
