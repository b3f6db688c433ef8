#include "Halt.h"

#include "commands.h"
#include "ending.h"
#include "mounts.h"
#include "process.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/wait.h>
#include <thread>

using namespace std::chrono_literals;

// The project of the commands whose first process this is. Empty for any other process.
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

Halt::Halt(const std::string &path)
{
    // Git says it when there is no such folder.
    std::error_code missing;
    const std::string folder = std::filesystem::weakly_canonical(path, missing);
    for (const pid_t process : allProcesses())
        if (const std::string project = projectOfCommands(process);
            !project.empty() && (isInside(project, folder) || isInside(folder, project)) &&
            kill(process, haltSignal) == 0)
            m_halted.push_back(process);
    // A process that is just changing a folder does so before it stops. One that waits for a stopped child never stops.
    const auto begin = std::chrono::steady_clock::now();
    while (!std::ranges::all_of(m_halted, haveStopped) && std::chrono::steady_clock::now() < begin + 1s)
        std::this_thread::sleep_for(1ms);
}

Halt::~Halt()
{
    for (const pid_t process : m_halted)
        kill(process, goOnSignal);
}

static pid_t program = -1;

int runAlone(const Options &options)
{
    const Halt halt(options.project());
    program = startProcess([&] { become(options.program[0], options.program); });
    // The commands must go on, whoever ends this.
    for (const int number : {SIGTERM, SIGINT, SIGHUP})
        signal(number, [](int wanted) { kill(program, wanted); });
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}
