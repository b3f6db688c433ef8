#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "handOver.h"
#include "mounts.h"
#include "process.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <linux/sockios.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>

using namespace std::chrono_literals;

/// What a command has left in the background may write for ever.
static constexpr auto longestWait = 5s;

static bool isRead(int stream)
{
    int unread = 0;
    // The first for sockets, the second for pipes.
    return (ioctl(stream, SIOCOUTQ, &unread) != 0 && ioctl(stream, FIONREAD, &unread) != 0) || unread == 0;
}

static bool isProgramIdle(bool hasWalls)
{
    if (!hasWalls)
        return isIdle(getppid());
    return askOutside(Descriptor(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)), idleAddress);
}

// The program looks at no more output once its shell has ended, and would miss the end of a long one. So it gets the
// time to take all from the streams, and then to think about it. Of a short one it misses nothing, and other commands
// can keep it busy for long.
static void waitUntilRead(std::size_t printed, bool hasWalls)
{
    static constexpr int enough = 10;
    static constexpr std::size_t longOutput = 64 * 1024;
    const auto end = std::chrono::steady_clock::now() + longestWait;
    for (int quiet = 0; quiet < enough && std::chrono::steady_clock::now() < end; ++quiet) {
        if (!isRead(STDOUT_FILENO) || !isRead(STDERR_FILENO) || (printed > longOutput && !isProgramIdle(hasWalls)))
            quiet = 0;
        std::this_thread::sleep_for(2ms);
    }
}

// Or the first file that we open would be taken for the missing one.
static void openMissingStreams()
{
    int number;
    while ((number = open("/dev/null", O_RDWR)) >= 0 && number <= STDERR_FILENO) {
    }
    close(number);
}

// The model reads only what is printed, and would take silence for success.
static void tellSilentFailure(const EndOfCommand &news)
{
    // Bash becomes the last program of "make && ./test", so it can't tell of a crash.
    if (news.signal != 0 && news.signal != SIGPIPE)
        dprintf(STDERR_FILENO, "%s\n", strsignal(news.signal));
    else if (news.status != 0 && news.printed == 0)
        dprintf(STDERR_FILENO, "exit status %d\n", news.status);
}

int runShell(char **words)
{
    openMissingStreams();
    // Else a command could answer the questions that are meant for the user.
    unsetenv("OPENCODE_SERVER_PASSWORD");
    unsetenv("OPENCODE_CONFIG_CONTENT");
    // That is for the program alone, see AgentEnvironment.
    unsetenv("npm_config_offline");
    setenv("SHELL", "/bin/bash", 1);
    // An update takes our file away while we run, and then this name gets an addition.
    const bool hasWalls = std::filesystem::read_symlink("/proc/self/exe").native().starts_with(innerShell);
    const EndOfCommand news = handOver(words, hasWalls);
    if (!news.wasStopped)
        tellSilentFailure(news);
    waitUntilRead(news.printed, hasWalls);
    return news.status;
}
