#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "filters.h"
#include "GitView.h"
#include "IndexCopy.h"
#include "landlock.h"
#include "process.h"

#include <algorithm>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <iostream>
#include <linux/capability.h>
#include <sched.h>
#include <seccomp.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/syscall.h>
#include <sys/wait.h>

// A filter turns one text into another. For that it needs no connection, and no keys or terminal of the user's session.
static void refuseConnections()
{
    const scmp_filter_ctx rules = seccomp_init(SCMP_ACT_ALLOW);
    int error = 0;
    for (const int call :
        {SCMP_SYS(socket), SCMP_SYS(io_uring_setup), SCMP_SYS(keyctl), SCMP_SYS(add_key), SCMP_SYS(request_key)})
        error |= seccomp_rule_add(rules, SCMP_ACT_ERRNO(EACCES), call, 0);
    for (const scmp_datum_t typing : {TIOCSTI, TIOCLINUX})
        error |= seccomp_rule_add(
            rules, SCMP_ACT_ERRNO(EACCES), SCMP_SYS(ioctl), 1, SCMP_A1(SCMP_CMP_MASKED_EQ, 0xffffffff, typing));
    // Nobody needs rights in a namespace of their own. The new call passes its flags where this filter can't see them,
    // and everybody knows the old one, too.
    error |= seccomp_rule_add(rules, SCMP_ACT_ERRNO(ENOSYS), SCMP_SYS(clone3), 0);
    for (const int call : {SCMP_SYS(clone), SCMP_SYS(unshare)})
        error |= seccomp_rule_add(
            rules, SCMP_ACT_ERRNO(EPERM), call, 1, SCMP_A0(SCMP_CMP_MASKED_EQ, CLONE_NEWUSER, CLONE_NEWUSER));
    if (error != 0 || seccomp_load(rules) != 0)
        throw std::runtime_error("the system call filter can't be loaded");
    seccomp_release(rules);
}

// The folder itself and no name, because a program of the agent could put a link to another one in its place.
static Descriptor openWritable(const std::string &path)
{
    Descriptor folder(open(path.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    struct statvfs disk = {};
    std::error_code unknown;
    const bool isWritable =
        folder.isOpen() && fstatvfs(folder.number(), &disk) == 0 && !(disk.f_flag & ST_RDONLY) &&
        std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(folder.number()), unknown) == path;
    return isWritable ? std::move(folder) : Descriptor();
}

// All that git and its filters can write in a repository: objects, and what git-lfs and git-annex keep. Anything else
// can name programs for the user's next commit, or lead git to settings that do: not only `config` and `hooks`, but
// also `commondir`, `modules`, `rebase-merge`, and whatever file the settings include.
static std::vector<std::string> storesOf(const std::string &repository)
{
    // Git-lfs makes its folder when it first needs one, which it can't do behind the walls.
    if (access("/usr/bin/git-lfs", X_OK) == 0 || access("/usr/local/bin/git-lfs", X_OK) == 0)
        mkdirat(openWritable(repository).number(), "lfs", 0777);
    return {repository + "/objects", repository + "/lfs", repository + "/annex"};
}

static void becomeWalled(const std::string &view, const std::vector<std::string> &writable, std::vector<char *> program,
    const Descriptor &news)
{
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::string> words = {"bwrap", "--unshare-ipc", "--unshare-net", "--unshare-pid", "--unshare-uts",
        "--die-with-parent", "--cap-drop", "ALL", "--ro-bind", "/", "/", "--dev", "/dev", "--proc", "/proc", "--setenv",
        "TMPDIR", "/dev/shm",
        // Else a filter could read what the user types in the terminal where the application was started, and signal
        // us.
        "--new-session"};
    std::vector<std::string> step = {self, "git-inside", "--writable", "/dev"};
    if (!view.empty())
        step.insert(step.end(), {"--view", view});
    const auto add = [&](std::initializer_list<std::string> more) { words.insert(words.end(), more); };
    // Root also works in the repositories of others. It would see no owners in a user namespace, and git refuses them.
    if (getuid() == 0)
        add({"--cap-add", "CAP_DAC_OVERRIDE", "--cap-add", "CAP_SYS_ADMIN"});
    else
        add({"--unshare-user"});
    // The memory and the output of a program that can't be read are closed to the others of the same user. Else a
    // filter could tell us in git's name that nothing is staged. Root reads every file.
    const Descriptor git(open(program[0], O_RDONLY));
    if (getuid() != 0 && git.isOpen())
        add({"--perms", "0111", "--ro-bind-data", std::to_string(git.number()), program[0]});
    std::vector<Descriptor> held;
    for (const std::string &path : writable) {
        Descriptor folder = openWritable(path);
        if (!folder.isOpen())
            continue;
        fcntl(folder.number(), F_SETFD, 0);
        add({"--bind-fd", std::to_string(folder.number()), path});
        step.insert(step.end(), {"--writable", path});
        // It names other repositories, in which git runs with their own settings.
        if (path.ends_with("/objects")) {
            mkdirat(folder.number(), "info", 0777);
            add({"--ro-bind", path + "/info", path + "/info"});
        }
        held.push_back(std::move(folder));
    }
    fcntl(news.number(), F_SETFD, 0);
    add({"--json-status-fd", std::to_string(news.number()), "--"});
    words.insert(words.end(), step.begin(), step.end());
    add({"--"});
    std::vector<char *> pointers;
    for (std::string &word : words)
        pointers.push_back(word.data());
    pointers.insert(pointers.end(), program.begin(), program.end());
    checked(execv("/usr/bin/bwrap", pointers.data()), "bubblewrap");
}

// Gives the exit status, or nothing when the walls did not stand, and so the program did not run.
static std::optional<int> runBehindWalls(const std::function<void(const Descriptor &news)> &work)
{
    if (!hasLandlock())
        return std::nullopt;
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "pipe");
    const Descriptor news(ends[0]);
    Descriptor newsInside(ends[1]);
    const pid_t walled = startProcess([&] { work(newsInside); });
    newsInside.close();
    // Bubblewrap says {"exit-code": 1} only when the walls stood and the program has run.
    const bool hadWalls = readToEnd(news).find("exit-code") != std::string::npos;
    int status = 0;
    checked(waitpid(walled, &status, 0), "git");
    return hadWalls || WIFSIGNALED(status) ? std::optional(exitStatus(status)) : std::nullopt;
}

// What the last step needed, to mount the view.
static void giveUpRights()
{
    mount_attr readOnly = {};
    readOnly.attr_set = MOUNT_ATTR_RDONLY;
    checked(mount_setattr(AT_FDCWD, "/proc", 0, &readOnly, sizeof readOnly), "/proc");
    const std::uint32_t kept = getuid() == 0 ? 1U << CAP_DAC_OVERRIDE : 0;
    __user_cap_header_struct header = {_LINUX_CAPABILITY_VERSION_3, 0};
    const __user_cap_data_struct rights[_LINUX_CAPABILITY_U32S_3] = {{kept, kept, kept}, {}};
    checked(syscall(SYS_capset, &header, rights), "rights");
}

int runGitInside(const Options &options)
{
    checked(enterOwnMounts() ? 0 : -1, "mounts");
    if (!options.view.empty())
        GitView::mount(options.view);
    giveUpRights();
    refuseConnections();
    refuseToWrite(options.writable);
    become(options.program[0], options.program);
    return 125;
}

// The repository's folders in which git and its filters may write.
static std::vector<std::string> foldersToWrite(const Repository &repository)
{
    // Else the folder only claims another repository.
    const bool isOwn =
        repository.own == repository.shared || repository.own.starts_with(repository.shared + "/worktrees/");
    return isOwn ? storesOf(repository.shared) : std::vector<std::string>();
}

// Where this system allows none. So no filter may run.
static int runWithoutWalls(const Options &options)
{
    // What hinders the walls may lie in this repository, and on purpose.
    std::string nothing = "/usr/bin/true";
    if (runBehindWalls([&](const Descriptor &news) { becomeWalled({}, {}, {nothing.data(), nullptr}, news); })) {
        std::cerr << "Git can't be kept in a sandbox in this repository. If you trust it, use Git in a terminal.\n";
        return 125;
    }
    // Our own settings are the last of the list, so it is complete with them.
    const std::string names = git({"config", "--list", "--name-only"});
    // What it includes may depend on the user's home, which is not known here.
    const bool mayNameFilters =
        names.find("filter.") != std::string::npos || names.find("include") != std::string::npos;
    if (mayNameFilters || names.find("safe.barerepository") == std::string::npos) {
        std::cerr << "This repository names programs of its own for Git to run, and this system allows no sandbox for "
                     "them. If you trust them, use Git in a terminal.\n";
        return 125;
    }
    become(options.program[0], options.program);
    return 125;
}

int runGit(const Options &options)
{
    hearSignals();
    checked(chdir(options.project().c_str()), options.project().c_str());
    GitView view(".");
    std::vector<std::string> writable;
    if (view.repository())
        writable = foldersToWrite(*view.repository());
    std::optional<IndexCopy> index;
    const auto hasWord = [&](std::string_view word) {
        return std::find(options.program.begin(), options.program.end() - 1, word) != options.program.end() - 1;
    };
    const bool isReading = hasWord("--no-optional-locks"), isRefresh = hasWord("--refresh");
    if (!isReading || isRefresh) {
        // It ends bubblewrap, and git with it. We still have to let go of the index.
        signal(SIGTERM, [](int) {});
        if (!writable.empty())
            index.emplace(
                openWritable(view.repository()->own), isRefresh ? IndexCopy::Use::refresh : IndexCopy::Use::change);
    }
    if (index && !index->isReady())
        index.reset();
    // Git itself would hold the lock all the time.
    if (isRefresh && !index)
        return 0;
    if (index)
        writable.push_back(index->folder());
    const std::optional<int> status = runBehindWalls([&](const Descriptor &news) {
        if (index)
            setenv("GIT_INDEX_FILE", (index->folder() + "/index").c_str(), 1);
        // What git only reads stays with the user. In the view it could not tell that a file is gone whose folder a
        // link has replaced.
        if (isReading)
            becomeWalled({}, writable, view.passOverOwners(options.program), news);
        letFiltersFollowLinks(view.files());
        becomeWalled(view.files(), writable, view.prepare(options.program), news);
    });
    if (status) {
        if (index)
            index->bringBack();
        return *status;
    }
    index.reset();
    return isRefresh ? 0 : runWithoutWalls(options);
}
