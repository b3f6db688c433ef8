#include "Halt.h"

#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "mounts.h"
#include "process.h"
#include "repositories.h"

#include <algorithm>
#include <chrono>
#include <climits>
#include <filesystem>
#include <fstream>
#include <poll.h>
#include <seccomp.h>
#include <set>
#include <sstream>
#include <stdexcept>
#include <sys/ptrace.h>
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
    std::string words(2 * PATH_MAX, '\0');
    file.read(words.data(), std::streamsize(words.size()));
    words.resize(std::size_t(file.gcount()));
    const std::string beginning = std::string(innerStep) + '\0' + "commands" + '\0' + "--project" + '\0';
    return words.starts_with(beginning) ? words.substr(beginning.size(), words.size() - beginning.size() - 1) : "";
}

// The folder, and for a worktree also those that hold its repository.
static std::vector<std::string> foldersWithSettings(const std::string &folder)
{
    std::vector<std::string> folders = {folder};
    std::istringstream lines(
        git({"-C", folder, "rev-parse", "--path-format=absolute", "--git-common-dir", "--git-dir"}));
    // A project's own ".git" is closed to its commands.
    for (std::string line; std::getline(lines, line);)
        folders.push_back(line.substr(0, (line + '/').find("/.git/")));
    return folders;
}

// The first processes behind the walls of those that are halted.
static std::vector<pid_t> commandsThatReach(const std::vector<std::string> &folders, Halt::Reach reach)
{
    const auto isReached = [&](const std::string &project) {
        return std::ranges::any_of(folders, [&](const std::string &folder) {
            return reach == Halt::Reach::settings ? project != folder && isInside(folder, project)
                                                  : isInside(project, folder) || isInside(folder, project);
        });
    };
    std::vector<pid_t> commands;
    for (const pid_t process : allProcesses())
        if (const std::string project = projectOfCommands(process); !project.empty() && isReached(project) &&
                                                                    projectOfCommands(parentOf(process)).empty() &&
                                                                    kill(process, 0) == 0)
            commands.push_back(process);
    return commands;
}

// A thread that has been told to stop finishes what it has asked of the system. That takes as long as others there keep
// the folder or file to themselves, and only these calls can put a link in the place of either.
static bool isPlacingLink(pid_t process, pid_t thread)
{
    static constexpr int calls[] = {SCMP_SYS(rename), SCMP_SYS(renameat), SCMP_SYS(renameat2), SCMP_SYS(symlink),
        SCMP_SYS(symlinkat), SCMP_SYS(link), SCMP_SYS(linkat)};
    // "82 0x7ffd…", or "running", when it does not wait and can be in any of them.
    std::string call;
    std::ifstream("/proc/" + std::to_string(process) + "/task/" + std::to_string(thread) + "/syscall") >> call;
    return call == "running" || std::ranges::any_of(calls, [&](int number) { return call == std::to_string(number); });
}

namespace {
/// Traces processes. A stopped one can be woken, by a timer of its own or by another that has not stopped yet, but a
/// traced one stands still until its tracer ends.
class Hold
{
public:
    /// False when one may still go on. When all are held, one may still be finishing what it has asked of the system.
    bool take(const std::vector<pid_t> &commands)
    {
        // Nobody else can take leave of one that has ended, and its number can be given to another.
        int status = 0;
        for (pid_t thread; (thread = waitpid(-1, &status, WNOHANG | __WALL)) > 0;)
            if (!WIFSTOPPED(status))
                m_threads.erase(thread);
        m_isComplete = m_haveStopped = true;
        m_isPlacingLink = false;
        bool areHeld = true;
        for (const pid_t first : commands) {
            // One that ends as soon as it has started the next is gone before we can look at it.
            const std::vector<pid_t> before = processesInside(first);
            for (const pid_t process : descendantsOf(first))
                areHeld = takeOne(process) && areHeld;
            areHeld = areHeld && processesInside(first) == before;
        }
        return areHeld;
    }

    bool takeOne(pid_t process)
    {
        bool isNew = false, isOurs = true;
        for (const pid_t thread : threadsOf(process)) {
            if (m_threads.contains(thread))
                continue;
            if (ptrace(PTRACE_SEIZE, thread, nullptr, nullptr) == 0) {
                ptrace(PTRACE_INTERRUPT, thread, nullptr, nullptr);
                m_threads.insert(thread);
                isNew = true;
            } else {
                isNew = isNew || errno == ESRCH;
                isOurs = m_isComplete = false;
            }
        }
        for (const pid_t thread : threadsOf(process)) {
            if (stopped.find(stateOf(process, thread)) != stopped.npos)
                continue;
            m_haveStopped = false;
            m_isPlacingLink = m_isPlacingLink || ::isPlacingLink(process, thread);
        }
        // A new one may have started others, after we have looked for them.
        return !isNew && (isOurs || isInState(process, stopped + "D"));
    }

    /// Of the last take().
    bool haveStopped() const { return m_haveStopped; }
    bool isPlacingLink() const { return m_isPlacingLink; }
    /// False when somebody else traces one, and may let go of it: a debugger, or another git.
    bool isComplete() const { return m_isComplete; }

private:
    /// Or ended.
    static inline const std::string stopped = "TtZX";

    // By the numbers that they have there.
    static std::vector<pid_t> processesInside(pid_t first)
    {
        return numbersIn("/proc/" + std::to_string(first) + "/root/proc");
    }

    std::set<pid_t> m_threads;
    bool m_isComplete = false;
    bool m_haveStopped = false;
    bool m_isPlacingLink = false;
};

/// The first processes of all that stands still meanwhile.
struct HaltedCommands
{
    explicit HaltedCommands(const std::vector<pid_t> &commands) : first(commands) { tell(haltSignal); }
    ~HaltedCommands() { tell(goOnSignal); }
    HaltedCommands(const HaltedCommands &) = delete;

    const std::vector<pid_t> first;

private:
    void tell(int number) const
    {
        for (const pid_t process : first)
            kill(process, number);
    }
};
}

static void haltUntilClosed(const std::string &folder, Halt::Reach reach, const Descriptor &owner)
{
    const std::vector<std::string> folders =
        reach == Halt::Reach::settings ? foldersWithSettings(folder) : std::vector{folder};
    const HaltedCommands commands(commandsThatReach(folders, reach));
    Hold hold;
    const auto begin = std::chrono::steady_clock::now();
    const auto isWithin = [&](std::chrono::seconds time) { return std::chrono::steady_clock::now() < begin + time; };
    const auto waitUntilHeld = [&] {
        // Twice, because one that traces another may have let it go on just before it stopped itself. One that waits
        // for a stopped child never stops.
        while (!hold.take(commands.first) || !hold.take(commands.first) ||
               (!hold.haveStopped() && (isWithin(1s) || hold.isPlacingLink()))) {
            if (!isWithin(10s))
                throw std::runtime_error("a command goes on");
            std::this_thread::sleep_for(1ms);
        }
    };
    waitUntilHeld();
    // Those that have halted the others start no more. A command can have told them in our name to go on.
    for (const pid_t process : commands.first)
        hold.takeOne(process);
    waitUntilHeld();
    char byte = 0;
    send(owner.number(), &byte, 1, MSG_NOSIGNAL);
    pollfd polled = {owner.number(), POLLIN, 0};
    while (poll(&polled, 1, hold.isComplete() ? 200 : 20) == 0) {
        hold.take(commands.first);
        // An agent that has started meanwhile needs longer until its first command.
        for (const pid_t process : commandsThatReach(folders, reach))
            hold.takeOne(process);
    }
}

Halt::Halt(const std::string &path, Reach reach)
{
    // Git says it when there is no such folder.
    std::error_code missing;
    const std::string folder = std::filesystem::weakly_canonical(path, missing);
    int ends[2];
    checked(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), "halt");
    m_keeper = Descriptor(ends[0]);
    Descriptor owner(ends[1]);
    if (checked(fork(), "halt") == 0) {
        // Whoever ends the owner ends its group. Without us the commands would stand still for ever.
        setsid();
        signal(SIGTERM, SIG_IGN);
        m_keeper.close();
        leaveStreams();
        dup2(STDOUT_FILENO, STDERR_FILENO);
        try {
            haltUntilClosed(folder, reach, owner);
        } catch (const std::exception &problem) {
            // Not into the work of the caller.
        }
        _exit(0);
    }
    // Else this would wait for ever for a keeper that has ended.
    owner.close();
    char ready = 0;
    ssize_t size;
    while ((size = recv(m_keeper.number(), &ready, 1, 0)) < 0 && errno == EINTR) {
    }
    if (size != 1)
        throw std::runtime_error("The agent's commands can't be halted. Stop them, then try again.");
}
