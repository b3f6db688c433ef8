#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "Halt.h"
#include "process.h"
#include "Scratch.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <optional>
#include <poll.h>
#include <string>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>

namespace {
/// What git tells of its work, a line of JSON for each step.
class Events
{
public:
    /// Git gets them as part of its environment.
    Events()
    {
        std::string folder = std::filesystem::temp_directory_path() / (scratchName + std::string("XXXXXX"));
        checked(mkdtemp(folder.data()) ? 0 : -1, "events");
        m_folder.emplace(folder, true);
        const std::string path = folder + "/events";
        checked(mkfifo(path.c_str(), 0600), "events");
        // Open for both, or it would end with each git that writes there.
        m_pipe = Descriptor(checked(open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC), "events"));
        setenv("GIT_TRACE2_EVENT", path.c_str(), 1);
    }

    const Descriptor &pipe() const { return m_pipe; }
    /// Reads on. True when git has begun a hook after its work on the files.
    bool haveReachedHook()
    {
        char bytes[64 * 1024];
        const ssize_t size = read(m_pipe.number(), bytes, sizeof bytes);
        m_text.append(bytes, std::size_t(std::max<ssize_t>(size, 0)));
        // Nobody else needs to find it, such as a git that a hook starts.
        m_folder.reset();
        bool isHook = false;
        for (std::size_t end; (end = m_text.find('\n')) != std::string::npos; m_text.erase(0, end + 1))
            isHook |= isLateHook(std::string_view(m_text).substr(0, end));
        return isHook;
    }

private:
    // These two can run before or between.
    static bool isLateHook(std::string_view event)
    {
        const auto holds = [&](std::string_view words) { return event.find(words) != event.npos; };
        return holds(R"("child_class":"hook")") && !holds(R"("hook_name":"post-index-change")") &&
               !holds(R"("hook_name":"reference-transaction")");
    }

    std::optional<Scratch> m_folder;
    Descriptor m_pipe;
    std::string m_text;
};
}

static pid_t program = -1;

int runAlone(const Options &options)
{
    std::optional<Halt> halt(options.project());
    Events events;
    program = startProcess([&] { become(options.program[0], options.program); });
    for (const int number : {SIGTERM, SIGINT, SIGHUP})
        signal(number, [](int wanted) { kill(program, wanted); });
    const Descriptor life(checked(syscall(SYS_pidfd_open, program, 0), "git"));
    pollfd polled[] = {{life.number(), POLLIN, 0}, {events.pipe().number(), POLLIN, 0}};
    while (!polled[0].revents) {
        // A hook may need a server that a command has started.
        if (poll(polled, std::size(polled), -1) > 0 && polled[1].revents && events.haveReachedHook())
            halt.reset();
    }
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}

int runHalt(const Options &options)
{
    const Halt halt(options.project(), Halt::Reach::settings);
    if (checked(fork(), "halt") != 0)
        return 0;
    setsid();
    leaveStreams();
    dup2(STDOUT_FILENO, STDERR_FILENO);
    pollfd polled = {lifelineNumber, POLLIN, 0};
    while (poll(&polled, 1, -1) < 0 && errno == EINTR) {
    }
    return 0;
}
