#include "Halt.h"

#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "mounts.h"
#include "process.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

using namespace std::chrono_literals;

// Of the first process behind the commands' walls, and of its copies, which each keep one of them. Else it's empty.
static std::string projectOfCommands(pid_t process)
{
    std::ifstream file("/proc/" + std::to_string(process) + "/cmdline");
    const std::string words{std::istreambuf_iterator(file), {}};
    const std::string beginning = std::string(innerStep) + '\0' + "commands" + '\0' + "--project" + '\0';
    return words.starts_with(beginning) ? words.substr(beginning.size(), words.size() - beginning.size() - 1) : "";
}

static bool haveStopped(pid_t first)
{
    return std::ranges::all_of(descendantsOf(first), &isStopped);
}

static void haltUntilClosed(const std::vector<pid_t> &commands, const Descriptor &owner)
{
    for (const pid_t process : commands)
        kill(process, haltSignal);
    // A process that is just changing a folder does so before it stops. One that waits for a stopped child never stops.
    const auto begin = std::chrono::steady_clock::now();
    while (!std::ranges::all_of(commands, haveStopped) && std::chrono::steady_clock::now() < begin + 1s)
        std::this_thread::sleep_for(1ms);
    char byte = 0;
    send(owner.number(), &byte, 1, MSG_NOSIGNAL);
    recv(owner.number(), &byte, 1, 0);
    for (const pid_t process : commands)
        kill(process, goOnSignal);
}

Halt::Halt(const std::string &path)
{
    // Git says it when there is no such folder.
    std::error_code missing;
    const std::string folder = std::filesystem::weakly_canonical(path, missing);
    std::vector<pid_t> commands;
    for (const pid_t process : allProcesses())
        if (const std::string project = projectOfCommands(process);
            !project.empty() && (isInside(project, folder) || isInside(folder, project)) &&
            projectOfCommands(parentOf(process)).empty() && kill(process, 0) == 0)
            commands.push_back(process);
    if (commands.empty())
        return;

    int ends[2];
    checked(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), "halt");
    m_keeper = Descriptor(ends[0]);
    const Descriptor owner(ends[1]);
    if (checked(fork(), "halt") == 0) {
        // Whoever ends the owner ends its group.
        setsid();
        m_keeper.close();
        leaveStreams();
        dup2(STDOUT_FILENO, STDERR_FILENO);
        haltUntilClosed(commands, owner);
        _exit(0);
    }
    char ready = 0;
    while (recv(m_keeper.number(), &ready, 1, 0) < 0 && errno == EINTR) {
    }
}

static pid_t program = -1;

int runAlone(const Options &options)
{
    const Halt halt(options.project());
    program = startProcess([&] { become(options.program[0], options.program); });
    for (const int number : {SIGTERM, SIGINT, SIGHUP})
        signal(number, [](int wanted) { kill(program, wanted); });
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}
