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
        const landlock_path_beneath_attr rule = {rights, file.number()};
        checked(syscall(SYS_landlock_add_rule, m_rules.number(), LANDLOCK_RULE_PATH_BENEATH, &rule, 0), path.c_str());
    }

    void enter()
    {
        checked(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), "no new privileges");
        checked(syscall(SYS_landlock_restrict_self, m_rules.number(), 0), "Landlock");
    }

private:
    Descriptor m_rules;
};
}

void enterLandlock(const Options &options)
{
    Domain domain(toChange);
    // Not the root itself with all that is below: seen from it, the files that a mount hides are below it as well.
    domain.allow(LANDLOCK_ACCESS_FS_READ_DIR, "/");
    for (const auto &entry : std::filesystem::directory_iterator("/"))
        if (entry.is_directory() && !entry.is_symlink())
            domain.allow(toRead, entry.path());
    for (const std::string &path : options.readOnly)
        domain.allow(toRead, path);
    for (const std::string &folder : writableFolders(options))
        domain.allow(toChange, folder);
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
