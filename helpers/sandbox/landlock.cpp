#include "landlock.h"

#include "checked.h"
#include "mounts.h"
#include "platform/Descriptor.h"

#include <fcntl.h>
#include <filesystem>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>

static constexpr std::uint64_t toRun = LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE;
static constexpr std::uint64_t toRead = toRun | LANDLOCK_ACCESS_FS_READ_DIR;
// All rights of the kernel's version 2, which is that of Debian 12.
static constexpr std::uint64_t toChange = (LANDLOCK_ACCESS_FS_REFER << 1) - 1;

bool hasLandlock()
{
    return syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) >= 2;
}

namespace {
class Domain
{
public:
    /// Refuses these rights everywhere, but where one is allowed.
    explicit Domain(std::uint64_t rights)
    {
        landlock_ruleset_attr refused = {};
        refused.handled_access_fs = rights;
        m_rules = Descriptor(
            checked(syscall(SYS_landlock_create_ruleset, &refused, sizeof refused, 0), "Landlock is missing"));
    }

    void allow(std::uint64_t rights, const std::string &path)
    {
        const Descriptor file(open(path.c_str(), O_PATH | O_CLOEXEC));
        struct statx status;
        // The type never changes, so no network is asked for it.
        if (!file.isOpen() || statx(file.number(), "", AT_EMPTY_PATH | AT_STATX_DONT_SYNC, STATX_TYPE, &status) != 0)
            return; // What can't be opened needs no permission.
        if (!S_ISDIR(status.stx_mode))
            rights &= toRun | LANDLOCK_ACCESS_FS_WRITE_FILE;
        allow(rights, file, path);
    }

    /// One of our own files in /proc. The program holds it open, because the kernel makes a new one when nobody does,
    /// for which the rule does not count.
    void allowOwn(const std::string &path)
    {
        const Descriptor file(checked(open(path.c_str(), O_PATH | O_CLOEXEC), path.c_str()));
        allow(LANDLOCK_ACCESS_FS_READ_FILE, file, path);
        checked(dup(file.number()), path.c_str());
    }

    void enter()
    {
        checked(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), "no new privileges");
        checked(syscall(SYS_landlock_restrict_self, m_rules.number(), 0), "Landlock");
    }

private:
    void allow(std::uint64_t rights, const Descriptor &file, const std::string &path)
    {
        const landlock_path_beneath_attr rule = {rights, file.number()};
        checked(syscall(SYS_landlock_add_rule, m_rules.number(), LANDLOCK_RULE_PATH_BENEATH, &rule, 0), path.c_str());
    }

    Descriptor m_rules;
};
}

// A program that asks before it runs a command has secrets in its environment, and a link in the project can lead its
// tools anywhere. So of /proc and /dev it can open only these: nothing that tells of a process, no device without end.
static void allowHarmless(Domain &domain)
{
    // The second tells it how much memory it uses; without the first it doesn't start.
    for (const char *file : {"/proc/self/maps", "/proc/self/statm"})
        domain.allowOwn(file);
    for (const char *path : {"/dev/null", "/dev/shm"})
        domain.allow(toChange, path);
}

void enterLandlock(const Options &options)
{
    const bool hasSecrets = !options.commands.empty();
    const auto isClosed = [&](const std::filesystem::path &folder) {
        return hasSecrets && (folder == "/proc" || folder == "/dev");
    };
    Domain domain(toChange);
    // Not the root itself with all that is below: seen from it, the files that a mount hides are below it as well.
    domain.allow(LANDLOCK_ACCESS_FS_READ_DIR, "/");
    for (const auto &entry : std::filesystem::directory_iterator("/"))
        if (entry.is_directory() && !entry.is_symlink() && !isClosed(entry.path()))
            domain.allow(toRead, entry.path());
    for (const std::string &path : options.readOnly)
        domain.allow(toRead, path);
    for (const std::string &folder : writableFolders(options))
        if (!isClosed(folder))
            domain.allow(toChange, folder);
    if (hasSecrets)
        allowHarmless(domain);
    domain.enter();
}

void refuseToWrite(const std::vector<std::string> &exceptions)
{
    Domain domain(toChange & ~toRead);
    for (const std::string &folder : exceptions)
        domain.allow(toChange & ~toRead, folder);
    domain.enter();
}

void enterOwnDomain()
{
    // Every domain refuses to move and link files from one folder to another, unless it says otherwise.
    Domain domain(LANDLOCK_ACCESS_FS_REFER);
    domain.allow(LANDLOCK_ACCESS_FS_REFER, "/");
    domain.enter();
}
