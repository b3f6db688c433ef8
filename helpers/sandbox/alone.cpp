#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "Halt.h"
#include "process.h"

#include <csignal>
#include <poll.h>
#include <sys/wait.h>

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
