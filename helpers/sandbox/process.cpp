#include "process.h"

#include "checked.h"
#include "platform/Descriptor.h"

#include <algorithm>
#include <cctype>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sys/prctl.h>

pid_t startProcess(const std::function<void()> &work)
{
    const pid_t parent = getpid();
    const pid_t process = checked(fork(), "fork");
    if (process != 0)
        return process;
    try {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        if (getppid() == parent)
            work();
    } catch (const std::exception &problem) {
        std::cerr << "brindlark-sandbox: " << problem.what() << std::endl;
    }
    _exit(125);
}

void hearSignals()
{
    for (const int number : {SIGTERM, SIGINT, SIGHUP, SIGPIPE})
        signal(number, SIG_DFL);
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
}

void become(const char *path, const std::vector<char *> &words)
{
    hearSignals();
    checked(execvp(path, words.data()), path);
}

std::vector<pid_t> numbersIn(const std::string &folder)
{
    std::vector<pid_t> found;
    // What ends meanwhile ends the list: then the next entry can't be read.
    std::error_code gone;
    for (std::filesystem::directory_iterator entry(folder, gone), end; !gone && entry != end; entry.increment(gone))
        if (const std::string name = entry->path().filename(); std::isdigit(static_cast<unsigned char>(name[0])))
            found.push_back(std::stoi(name));
    return found;
}

std::vector<pid_t> allProcesses()
{
    return numbersIn("/proc");
}

std::vector<pid_t> threadsOf(pid_t process)
{
    return numbersIn("/proc/" + std::to_string(process) + "/task");
}

char stateOf(pid_t process, pid_t thread)
{
    std::string line;
    std::getline(
        std::ifstream("/proc/" + std::to_string(process) + "/task/" + std::to_string(thread) + "/stat"), line, '\0');
    // "12 (name) S 1 ...", and a name can hold anything.
    const std::size_t name = line.rfind(") ");
    return name == std::string::npos ? 'X' : line[name + 2];
}

bool isInState(pid_t process, std::string_view letters)
{
    const std::vector<pid_t> threads = threadsOf(process);
    return std::ranges::all_of(threads, [&](pid_t thread) {
        const char state = stateOf(process, thread);
        return state == 'X' || letters.find(state) != letters.npos;
    });
}

bool isIdle(pid_t process)
{
    return isInState(process, "S");
}

void leaveStreams()
{
    const Descriptor nothing(open("/dev/null", O_RDWR | O_CLOEXEC));
    dup2(nothing.number(), STDIN_FILENO);
    dup2(nothing.number(), STDOUT_FILENO);
}
