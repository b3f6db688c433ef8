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
#include <sys/socket.h>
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
    add(files.mounts);
    add({"--setenv", "SHELL", innerShell, "--chdir", options.project()});
    // They would try for a minute to reach the network before they say that there is none.
    add({"--setenv", "npm_config_fetch_retries", "0", "--setenv", "PIP_RETRIES", "0"});
    add({innerStep, "inside", "--outside", std::to_string(outside.number()), "--project", options.project(),
        "--scratch", options.scratch});
    for (const std::string &path : options.readOnly)
        add({"--read-only", path});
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

int runWalled(Options options, Caller &caller)
{
    const Scratch scratch(options.scratch, options.removesScratch);
    // Only now, so that the scratch folder goes also when the project is gone.
    options.projects = {resolvedFolder(options.project())};
    const GitPlaceholder placeholder(options.project());
    const EndOfAll endOfAll;
    int sockets[2], pipes[2];
    checked(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets), "socket");
    checked(pipe2(pipes, O_CLOEXEC), "pipe");
    Descriptor inside(sockets[0]), outside(sockets[1]), news(pipes[0]), newsInside(pipes[1]);

    const FileView files = viewOfFiles(options);
    const pid_t program = startProcess(
        [&] { becomeBubblewrap(bubblewrapWords(options, files, outside, newsInside), outside, newsInside); });
    leaveStreams();
    outside.close();
    newsInside.close();

    // Each wait can be the last, because the caller may want the end at any moment.
    Descriptor listener;
    if (caller.waitFor(inside))
        listener = takeListener(program, inside);
    pid_t first = 0;
    if (listener.isOpen() && caller.waitFor(news))
        first = firstProcessInside(news);
    // The last step inside reports when all mounts are made, and waits for the covers.
    char isReady = 0;
    if (first == 0 || !caller.waitFor(inside) || read(inside.number(), &isReady, 1) != 1) {
        return 125;
    }
    const pid_t masks = startMasks(options, files.hidden, first, inside);
    inside.close();
    std::thread(serveConnections, std::cref(listener)).detach();
    // Without anybody to keep the covers the program must not go on.
    caller.waitFor(Descriptor(checked(syscall(SYS_pidfd_open, program, 0), "program")),
        Descriptor(checked(syscall(SYS_pidfd_open, masks, 0), "covers")));
    return endAll(program);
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
