#include "checked.h"
#include "commands.h"
#include "connections.h"
#include "ending.h"
#include "filter.h"
#include "landlock.h"
#include "masks.h"
#include "mounts.h"
#include "process.h"
#include "repositories.h"
#include "Scratch.h"

#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>

/// Absolute, because the PATH that we were given is meant for the program inside.
static constexpr const char *bubblewrap = "/usr/bin/bwrap";

static std::vector<std::string> bubblewrapWords(
    const Options &options, const FileView &files, const Descriptor &outside, const Descriptor &news)
{
    std::vector<std::string> words = {"bwrap",
        // A view of processes of its own, so that none can be seen or signalled outside and all end with the first one.
        // Not of the network: the user's servers and the program's must reach each other, see connections.h.
        "--unshare-user", "--unshare-pid", "--unshare-ipc", "--unshare-uts", "--die-with-parent",
        // Without these the program could mount, or take the covers away in a sandbox of its own.
        "--cap-drop", "ALL", "--disable-userns",
        // A terminal that the caller has could be made to type.
        "--new-session", "--info-fd", std::to_string(news.number())};
    const auto add = [&](const std::vector<std::string> &more) { words.insert(words.end(), more.begin(), more.end()); };
    // The kernel keeps the first process from signals of the others, so a command can't end what runs all of them.
    if (!options.programsScratch.empty())
        add({"--as-pid-1"});
    add(files.mounts);
    // Runtimes look for modules where they are started, and one that asks somebody must run nothing of the project.
    const bool asks = !options.commands.empty();
    add({"--setenv", "SHELL", asks ? innerShell : "/bin/bash", "--chdir", asks ? "/run" : options.project()});
    // They would try for a minute to reach the network before they say that there is none.
    add({"--setenv", "npm_config_fetch_retries", "0", "--setenv", "PIP_RETRIES", "0"});
    add({innerStep, "inside", "--outside", std::to_string(outside.number()), "--project", options.project(),
        "--scratch", options.scratch});
    for (const std::string &path : options.readOnly)
        add({"--read-only", path});
    if (!options.commands.empty())
        add({"--commands", options.commands});
    add({"--"});
    add({options.program.begin(), options.program.end() - 1});
    return words;
}

// In the new process. The filter comes first, so that no process in the sandbox has ever been without it: one of
// bubblewrap's own could be taken over and made to connect.
static void becomeBubblewrap(std::vector<std::string> words, const Descriptor &outside, const Descriptor &news)
{
    std::vector<char *> pointers;
    for (std::string &word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);

    const Descriptor listener = enterFilter();
    const int number = listener.number();
    char taken;
    checked(write(outside.number(), &number, sizeof number), "sandbox");
    if (read(outside.number(), &taken, 1) != 1)
        return;
    fcntl(outside.number(), F_SETFD, 0);
    fcntl(news.number(), F_SETFD, 0);
    execv(bubblewrap, pointers.data());
    checked(-1, bubblewrap);
}

// Takes over the descriptor through which the filter asks. Its number is the first thing that the process says.
static Descriptor takeListener(pid_t process, const Descriptor &inside)
{
    int number = -1;
    if (read(inside.number(), &number, sizeof number) != sizeof number)
        return Descriptor();
    const Descriptor handle(checked(syscall(SYS_pidfd_open, process, 0), "sandbox"));
    Descriptor listener(checked(syscall(SYS_pidfd_getfd, handle.number(), number, 0), "sandbox"));
    checked(write(inside.number(), "t", 1), "sandbox");
    return listener;
}

// Bubblewrap says {"child-pid": 123, ...}.
static pid_t firstProcessInside(const Descriptor &news)
{
    char bytes[1000] = {};
    const std::string text(bytes, std::size_t(std::max<ssize_t>(read(news.number(), bytes, sizeof bytes), 0)));
    const std::size_t colon = text.find(':', text.find("child-pid"));
    return colon == std::string::npos ? 0 : std::atoi(text.c_str() + colon + 1);
}

namespace {
/// A program behind its walls, and the process that keeps the covers there.
struct Walled
{
    pid_t program = -1;
    pid_t masks = -1;
};
}

// Each wait can be the last, because the caller may want the end at any moment: then there are no masks.
static Walled putUpWalls(const Options &options, Caller &caller, Descriptor commands)
{
    int sockets[2], pipes[2];
    checked(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets), "socket");
    checked(pipe2(pipes, O_CLOEXEC), "pipe");
    Descriptor inside(sockets[0]), outside(sockets[1]), news(pipes[0]), newsInside(pipes[1]);

    const FileView files = viewOfFiles(options);
    Walled walled;
    walled.program = startProcess(
        [&] { becomeBubblewrap(bubblewrapWords(options, files, outside, newsInside), outside, newsInside); });
    leaveStreams();
    outside.close();
    newsInside.close();

    Descriptor listener;
    if (caller.waitFor(inside))
        listener = takeListener(walled.program, inside);
    pid_t first = 0;
    if (listener.isOpen() && caller.waitFor(news))
        first = firstProcessInside(news);
    // The last step inside reports when all mounts are made, and waits for the covers.
    char isReady = 0;
    if (first == 0 || !caller.waitFor(inside) || read(inside.number(), &isReady, 1) != 1)
        return walled;
    walled.masks = startMasks(options, files.hidden, first, inside);
    std::thread([listener = std::move(listener), commands = std::move(commands)] {
        serveConnections(listener, commands);
    }).detach();
    return walled;
}

static Descriptor lifeOf(pid_t process)
{
    return Descriptor(checked(syscall(SYS_pidfd_open, process, 0), "process"));
}

// Of the program's environment only what it has in common with its commands.
static void leaveEnvironment(const std::string &home)
{
    std::vector<std::string> own;
    for (char **variable = environ; *variable; ++variable)
        if (const std::string_view text = *variable; text.starts_with("OPENCODE_") || text.starts_with("XDG_") ||
                                                     text.starts_with("BUN_TMPDIR=") ||
                                                     text.starts_with("GIT_ALLOW_PROTOCOL="))
            own.emplace_back(text.substr(0, text.find('=')));
    for (const std::string &name : own)
        unsetenv(name.c_str());
    for (const char *name : {"HOME", "TMPDIR"})
        setenv(name, home.c_str(), 1);
    // Some tools ask no questions then.
    setenv("AGENT", "1", 1);
}

// A second sandbox beside the program's, for all of its commands: later ones must find what earlier ones have started.
// Gives its life, and the socket through which handOver.h sends them.
static Descriptor startCommands(const Options &programs, Caller &caller, Descriptor &socket)
{
    Options options = programs;
    options.programsScratch = programs.scratch;
    options.scratch = programs.commands;
    options.commands.clear();
    options.readOnly.insert(options.readOnly.end(), programs.shown.begin(), programs.shown.end());
    // The project is for runReach(), which looks for these words.
    std::string step = innerStep, command = "commands", option = "--project", project = options.project();
    options.program = {step.data(), command.data(), option.data(), project.data(), nullptr};

    int sockets[2];
    checked(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets), "socket");
    Descriptor theirs(sockets[1]);
    socket = Descriptor(sockets[0]);
    const pid_t process = startProcess([&] {
        socket.close();
        // The program's own are nothing for its commands.
        leaveStreams();
        dup2(theirs.number(), STDIN_FILENO);
        theirs.close();
        leaveEnvironment(options.scratch);
        // When the memory runs out, the system ends a command before anything of the user's.
        std::ofstream("/proc/self/oom_score_adj") << 500;
        const Walled walled = putUpWalls(options, caller, Descriptor());
        if (walled.masks < 0)
            return;
        // Not for the caller: whoever started us ends all.
        const Descriptor program = lifeOf(walled.program), masks = lifeOf(walled.masks);
        pollfd polled[] = {{program.number(), POLLIN, 0}, {masks.number(), POLLIN, 0}};
        poll(polled, std::size(polled), -1);
    });
    return lifeOf(process);
}

// Commands of a project around this one can exchange a folder for a link at any moment, and the walls would open the
// user's home. So no link is followed, and startMasks() compares what has been mounted.
//
// The folder stays open until the end. A disk that is open only behind the walls can be unmounted outside, but goes on
// being used: the user would take a stick away before all is written.
static Descriptor openForWalls(Options &options, const std::string &path)
{
    if (resolvedFolder(path) != path)
        throw std::invalid_argument(path + " leads elsewhere");
    Descriptor folder = openWithoutLinks(path);
    struct stat status;
    checked(fstat(folder.number(), &status), path.c_str());
    options.folders[path] = {status.st_dev, status.st_ino};
    return folder;
}

int runWalled(Options options, Caller &caller)
{
    const Scratch scratch(options.scratch, options.removesScratch);
    // Only now, so that the scratch folder goes also when the project is gone.
    std::vector<Descriptor> folders;
    folders.push_back(openForWalls(options, options.project()));
    for (const std::string &folder : repositoryElsewhere(options.project()))
        folders.push_back(openForWalls(options, folder));
    const Placeholder repository(options.project() + "/.git");
    options.missingSubmodules = missingSubmodules(options.project());
    const std::forward_list<Placeholder> submodules = makeFolders(options.project(), options.missingSubmodules);
    const EndOfAll endOfAll;
    std::vector<Descriptor> needed;
    Descriptor commands;
    if (!options.commands.empty()) {
        options.temporary = options.scratch + "/tmp";
        mkdir(options.temporary.c_str(), 0700);
        needed.push_back(startCommands(options, caller, commands));
    }
    const Walled walled = putUpWalls(options, caller, std::move(commands));
    if (walled.masks < 0)
        return 125;
    // Without anybody to keep the covers the program must not go on.
    needed.push_back(lifeOf(walled.program));
    needed.push_back(lifeOf(walled.masks));
    caller.waitFor(needed);
    return endAll(walled.program);
}

int runInside(const Options &options)
{
    hearSignals();
    char isCovered;
    const Descriptor outside(options.outside);
    checked(write(outside.number(), "r", 1), "sandbox");
    if (read(outside.number(), &isCovered, 1) != 1)
        return 125;
    fcntl(outside.number(), F_SETFD, FD_CLOEXEC);
    enterLandlock(options);
    become(options.program[0], options.program);
    return 125;
}
