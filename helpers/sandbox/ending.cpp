#include "ending.h"

#include "process.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <fstream>
#include <map>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <vector>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Somebody else's process (sudo) or one that hangs in a dead disk never ends for us.
static constexpr auto killTimeout = 5s;

static pid_t parentOf(pid_t process)
{
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string line;
    std::getline(file, line, '\0');
    // "12 (name) S 1 ...", and a name can hold anything, even a line break.
    const std::size_t name = line.rfind(") ");
    return name == std::string::npos ? 0 : std::atoi(line.c_str() + name + 4);
}

static std::vector<pid_t> descendants()
{
    std::multimap<pid_t, pid_t> children;
    for (const pid_t process : allProcesses())
        children.emplace(parentOf(process), process);
    std::vector<pid_t> found = {getpid()};
    for (std::size_t i = 0; i < found.size(); ++i) {
        const auto [first, last] = children.equal_range(found[i]);
        std::transform(first, last, std::back_inserter(found), [](const auto &child) { return child.second; });
    }
    found.erase(found.begin());
    return found;
}

static void signalAll(int number)
{
    for (const pid_t process : descendants())
        kill(process, number);
}

int exitStatus(int waited)
{
    return WIFEXITED(waited) ? WEXITSTATUS(waited) : 128 + WTERMSIG(waited);
}

namespace {
/// Takes leave of the children that have ended.
struct Reaper
{
    pid_t program;
    int status = 0;

    /// False once there are none left.
    bool reap()
    {
        int waited = 0;
        pid_t process;
        while ((process = waitpid(-1, &waited, WNOHANG)) > 0)
            if (process == program)
                status = exitStatus(waited);
        return process == 0;
    }
};
}

void reapAllBut(pid_t program)
{
    siginfo_t ended = {};
    while (waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT) == 0 && ended.si_pid != program)
        waitpid(ended.si_pid, nullptr, WNOHANG);
}

int endAll(pid_t program, std::chrono::milliseconds grace)
{
    Reaper reaper{program};
    const auto begin = Clock::now();
    if (reaper.reap())
        signalAll(SIGTERM);
    while (reaper.reap() && Clock::now() < begin + grace)
        std::this_thread::sleep_for(5ms);
    // Again and again, because a process can have started another one while we looked.
    while (reaper.reap() && Clock::now() < begin + killTimeout) {
        signalAll(SIGKILL);
        std::this_thread::sleep_for(5ms);
    }
    return reaper.status;
}

int endAlone(pid_t program)
{
    int waited = 0;
    kill(program, SIGTERM);
    const auto begin = Clock::now();
    while (waitpid(program, &waited, WNOHANG) == 0) {
        if (Clock::now() > begin + graceTime)
            kill(program, SIGKILL);
        std::this_thread::sleep_for(5ms);
    }
    return exitStatus(waited);
}
