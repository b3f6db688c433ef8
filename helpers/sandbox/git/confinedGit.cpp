#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "filters.h"
#include "GitView.h"
#include "process.h"

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>

static pid_t program = -1;

int runConfined(const Options &options)
{
    checked(chdir(options.project().c_str()), options.project().c_str());
    GitView view(".");
    FiltersOutside filters(view.files());
    program = startProcess([&] {
        std::vector<char *> words = options.program;
        // Where nobody may mount, the agent has no walls either that git could lead it through.
        if (enterOwnMounts()) {
            GitView::mount(view.files());
            filters.offerToGit();
            words = view.prepare(words);
        }
        // When we are killed, git still removes its lock.
        prctl(PR_SET_PDEATHSIG, SIGINT);
        // At the end of a session all programs get these, and time to end. Half-way git would leave the files of two
        // branches.
        sigset_t patient;
        sigemptyset(&patient);
        sigaddset(&patient, SIGTERM);
        sigaddset(&patient, SIGHUP);
        sigprocmask(SIG_BLOCK, &patient, nullptr);
        become(options.program[0], words);
    });
    for (const int number : {SIGTERM, SIGHUP})
        signal(number, SIG_IGN);
    signal(SIGINT, [](int wanted) { kill(program, wanted); });
    // The application can be gone by then. Without a reader, git would end at its first word, or wait at a full pipe.
    const Descriptor output(open("/proc/self/fd/1", O_RDWR | O_CLOEXEC));
    const Descriptor errors(open("/proc/self/fd/2", O_RDWR | O_CLOEXEC));
    const Descriptor application(int(syscall(SYS_pidfd_open, getppid(), 0)));
    const Descriptor life(checked(syscall(SYS_pidfd_open, program, 0), "git"));
    pollfd polled[] = {
        {life.number(), POLLIN, 0}, {filters.wanted().number(), POLLIN, 0}, {application.number(), POLLIN, 0}};
    while (!polled[0].revents) {
        if (poll(polled, std::size(polled), -1) <= 0)
            continue;
        if (polled[1].revents)
            filters.startWanted();
        char unread[4096];
        if (polled[2].revents && polled[2].fd == application.number())
            polled[2].fd = errors.number();
        else if (polled[2].revents && read(errors.number(), unread, sizeof unread) <= 0)
            polled[2].fd = -1;
    }
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}
