#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "Halt.h"
#include "IndexCopy.h"
#include "landlock.h"
#include "process.h"
#include "repositories.h"

#include <algorithm>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <iostream>
#include <optional>
#include <seccomp.h>
#include <sstream>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/wait.h>

// A filter turns one text into another. For that it needs no connection, and no keys or terminal of the user's session.
static Descriptor callsWithoutConnections()
{
    const scmp_filter_ctx rules = seccomp_init(SCMP_ACT_ALLOW);
    int error = 0;
    for (const int call :
        {SCMP_SYS(socket), SCMP_SYS(io_uring_setup), SCMP_SYS(keyctl), SCMP_SYS(add_key), SCMP_SYS(request_key)})
        error |= seccomp_rule_add(rules, SCMP_ACT_ERRNO(EACCES), call, 0);
    for (const scmp_datum_t typing : {TIOCSTI, TIOCLINUX})
        error |= seccomp_rule_add(
            rules, SCMP_ACT_ERRNO(EACCES), SCMP_SYS(ioctl), 1, SCMP_A1(SCMP_CMP_MASKED_EQ, 0xffffffff, typing));
    Descriptor file(checked(memfd_create("filter", 0), "filter"));
    error |= seccomp_export_bpf(rules, file.number());
    seccomp_release(rules);
    if (error != 0)
        throw std::runtime_error("the system call filter can't be compiled");
    checked(lseek(file.number(), 0, SEEK_SET), "filter");
    return file;
}

// The repository, and for a worktree also its own part of it. Nothing when the folder only claims another repository.
static std::vector<std::string> foldersOfRepository(const std::string &project)
{
    // Mostly it is plain to see, and asking takes as long as what git is wanted for.
    std::error_code missing;
    const std::filesystem::path plain = std::filesystem::canonical(project, missing) / ".git";
    if (std::filesystem::is_directory(std::filesystem::symlink_status(plain, missing)) &&
        !std::filesystem::exists(plain / "commondir", missing))
        return {plain};
    std::istringstream lines(
        git({"-C", project, "rev-parse", "--path-format=absolute", "--git-common-dir", "--git-dir"}));
    std::string shared, own, more;
    if (!std::getline(lines, shared) || !std::getline(lines, own) || std::getline(lines, more))
        return {};
    if (own == shared)
        return {shared};
    return own.starts_with(shared + "/worktrees/") ? std::vector{shared, own} : std::vector<std::string>();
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

static void becomeWalled(const std::vector<std::string> &writable, char *const *program, const Descriptor &news)
{
    const std::string self = std::filesystem::read_symlink("/proc/self/exe");
    std::vector<std::string> words = {"bwrap", "--unshare-ipc", "--unshare-net", "--unshare-pid", "--unshare-uts",
        "--die-with-parent", "--cap-drop", "ALL", "--ro-bind", "/", "/", "--dev", "/dev", "--proc", "/proc",
        "--remount-ro", "/proc", "--setenv", "TMPDIR", "/dev/shm",
        // Else a filter could read what the user types in the terminal where the application was started, and signal
        // us.
        "--new-session"};
    std::vector<std::string> step = {self, "git-inside", "--project", "/dev"};
    const auto add = [&](std::initializer_list<std::string> more) { words.insert(words.end(), more); };
    // Root also works in the repositories of others. It would see no owners in a user namespace, and git refuses them.
    if (getuid() == 0)
        add({"--cap-add", "CAP_DAC_OVERRIDE"});
    else
        add({"--unshare-user", "--disable-userns"});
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
        step.insert(step.end(), {"--project", path});
        // It names other repositories, in which git runs with their own settings.
        if (path.ends_with("/objects")) {
            mkdirat(folder.number(), "info", 0777);
            add({"--ro-bind", path + "/info", path + "/info"});
        }
        held.push_back(std::move(folder));
    }
    const Descriptor filter = callsWithoutConnections();
    fcntl(news.number(), F_SETFD, 0);
    add({"--seccomp", std::to_string(filter.number()), "--json-status-fd", std::to_string(news.number()), "--"});
    words.insert(words.end(), step.begin(), step.end());
    add({"--"});
    std::vector<char *> pointers;
    for (std::string &word : words)
        pointers.push_back(word.data());
    while (*program)
        pointers.push_back(*program++);
    pointers.push_back(nullptr);
    checked(execv("/usr/bin/bwrap", pointers.data()), "bubblewrap");
}

static std::string readToEnd(const Descriptor &stream)
{
    std::string text;
    char bytes[1000];
    for (ssize_t count; (count = read(stream.number(), bytes, sizeof bytes)) > 0;)
        text.append(bytes, std::size_t(count));
    return text;
}

// Gives the exit status, or nothing when the walls did not stand, and so the program did not run.
static std::optional<int> runWalled(const std::vector<std::string> &writable, char *const *program)
{
    if (!hasLandlock())
        return std::nullopt;
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "pipe");
    const Descriptor news(ends[0]);
    Descriptor newsInside(ends[1]);
    const pid_t walled = startProcess([&] { becomeWalled(writable, program, newsInside); });
    newsInside.close();
    // Bubblewrap says {"exit-code": 1} only when the walls stood and the program has run.
    const bool hadWalls = readToEnd(news).find("exit-code") != std::string::npos;
    int status = 0;
    checked(waitpid(walled, &status, 0), "git");
    return hadWalls || WIFSIGNALED(status) ? std::optional(exitStatus(status)) : std::nullopt;
}

int runGitInside(const Options &options)
{
    refuseToWrite(options.projects);
    become(options.program[0], options.program);
    return 125;
}

int runGit(const Options &options)
{
    hearSignals();
    const std::vector<std::string> repository = foldersOfRepository(options.project());
    std::vector<std::string> writable;
    if (!repository.empty())
        writable = storesOf(repository.front());
    std::optional<IndexCopy> index;
    std::optional<Halt> halt;
    const auto isReading = [](const char *word) { return word == std::string_view("--no-optional-locks"); };
    if (std::none_of(options.program.begin(), options.program.end() - 1, isReading)) {
        // It ends bubblewrap, and git with it. We still have to let go of the index.
        signal(SIGTERM, [](int) {});
        if (!repository.empty())
            index.emplace(openWritable(repository.back()));
        halt.emplace(options.project());
    }
    if (index && !index->isReady())
        index.reset();
    if (index) {
        writable.push_back(index->folder());
        setenv("GIT_INDEX_FILE", (index->folder() + "/index").c_str(), 1);
    }
    if (const std::optional<int> status = runWalled(writable, options.program.data())) {
        if (index)
            index->bringBack();
        return *status;
    }
    index.reset();
    halt.reset();
    unsetenv("GIT_INDEX_FILE");

    // What hinders the walls may lie in this repository, and on purpose.
    std::string nothing = "/usr/bin/true";
    char *const harmless[] = {nothing.data(), nullptr};
    if (runWalled({}, harmless)) {
        std::cerr << "Git can't be kept in a sandbox in this repository. If you trust it, use Git in a terminal.\n";
        return 125;
    }
    // Our own settings are the last of the list, so it is complete with them.
    const std::string names = git({"-C", options.project(), "config", "--list", "--name-only"});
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
