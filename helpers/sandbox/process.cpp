#include "process.h"

#include "checked.h"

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
}

void become(const char *path, const std::vector<char *> &words)
{
    hearSignals();
    checked(execvp(path, words.data()), path);
}

// The processes or threads that such a folder of /proc lists.
static std::vector<pid_t> numbersIn(const std::string &folder)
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

bool isIdle(pid_t process)
{
    const std::string threads = "/proc/" + std::to_string(process) + "/task/";
    return std::ranges::all_of(numbersIn(threads), [&](pid_t thread) {
        std::string line;
        std::getline(std::ifstream(threads + std::to_string(thread) + "/stat"), line, '\0');
        // "12 (name) S 1 ...", and a name can hold anything.
        const std::size_t name = line.rfind(") ");
        return name == std::string::npos || line[name + 2] == 'S';
    });
}

std::string readToEnd(const Descriptor &stream)
{
    std::string text;
    char bytes[64 * 1024];
    for (ssize_t count; (count = read(stream.number(), bytes, sizeof bytes)) > 0;)
        text.append(bytes, std::size_t(count));
    return text;
}

void leaveStreams()
{
    const Descriptor nothing(open("/dev/null", O_RDWR | O_CLOEXEC));
    dup2(nothing.number(), STDIN_FILENO);
    dup2(nothing.number(), STDOUT_FILENO);
}
