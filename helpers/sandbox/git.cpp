#include "checked.h"
#include "commands.h"
#include "ending.h"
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
    if (std::filesystem::is_directory(std::filesystem::symlink_status(plain)) &&
        !std::filesystem::exists(plain / "commondir"))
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
    Descriptor folder(open(path.c_str(), O_PATH | O_DIRECTORY | O_NOFOLLOW));
    struct statvfs disk = {};
    std::error_code unknown;
    const bool isWritable =
        folder.isOpen() && fstatvfs(folder.number(), &disk) == 0 && !(disk.f_flag & ST_RDONLY) &&
        std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(folder.number()), unknown) == path;
    return isWritable ? std::move(folder) : Descriptor();
}

// Without a project there is nothing that can be written.
static void becomeWalled(const std::optional<std::string> &project, char *const *program, const Descriptor &news)
{
    std::vector<std::string> words = {"bwrap", "--unshare-ipc", "--unshare-net", "--unshare-pid", "--unshare-uts",
        "--die-with-parent", "--cap-drop", "ALL", "--ro-bind", "/", "/", "--dev", "/dev", "--proc", "/proc",
        "--remount-ro", "/proc", "--setenv", "TMPDIR", "/dev/shm"};
    const auto add = [&](std::initializer_list<std::string> more) { words.insert(words.end(), more); };
    // Root also works in the repositories of others. It would see no owners in a user namespace, and git refuses them.
    if (getuid() == 0)
        add({"--cap-add", "CAP_DAC_OVERRIDE"});
    else
        add({"--unshare-user", "--disable-userns"});
    std::vector<Descriptor> held;
    for (const std::string &path : project ? foldersOfRepository(*project) : std::vector<std::string>()) {
        Descriptor folder = openWritable(path);
        if (!folder.isOpen())
            continue;
        add({"--bind-fd", std::to_string(folder.number()), path});
        held.push_back(std::move(folder));
        // They name the programs that git runs without walls when the user commits.
        for (const char *name : {"config", "config.worktree", "commondir", "hooks", "modules", "worktrees"}) {
            // Nothing can be bound over a link, such as to hooks that a team shares.
            if (const std::string entry = path + '/' + name; !std::filesystem::is_symlink(entry))
                add({"--ro-bind-try", entry, entry});
        }
    }
    const Descriptor filter = callsWithoutConnections();
    fcntl(news.number(), F_SETFD, 0);
    add({"--seccomp", std::to_string(filter.number()), "--json-status-fd", std::to_string(news.number()), "--"});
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
static std::optional<int> runWalled(const std::optional<std::string> &project, char *const *program)
{
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "pipe");
    const Descriptor news(ends[0]);
    Descriptor newsInside(ends[1]);
    const pid_t walled = startProcess([&] { becomeWalled(project, program, newsInside); });
    newsInside.close();
    // Bubblewrap says {"exit-code": 1} only when the walls stood and the program has run.
    const bool hadWalls = readToEnd(news).find("exit-code") != std::string::npos;
    int status = 0;
    checked(waitpid(walled, &status, 0), "git");
    return hadWalls ? std::optional(exitStatus(status)) : std::nullopt;
}

int runGit(const Options &options)
{
    hearSignals();
    // Bubblewrap would end git at once. One that writes hears the signal itself, and removes its lock files first.
    const auto isReading = [](const char *word) { return word == std::string_view("--no-optional-locks"); };
    if (std::none_of(options.program.begin(), options.program.end() - 1, isReading))
        signal(SIGTERM, SIG_IGN);
    if (const std::optional<int> status = runWalled(options.project(), options.program.data()))
        return *status;

    // What hinders the walls may lie in this repository, and on purpose.
    std::string nothing = "/usr/bin/true";
    char *const harmless[] = {nothing.data(), nullptr};
    if (runWalled(std::nullopt, harmless)) {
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
