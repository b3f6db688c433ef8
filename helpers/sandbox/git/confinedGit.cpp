#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "filters.h"
#include "GitView.h"
#include "process.h"

#include <csignal>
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
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        become(options.program[0], words);
    });
    for (const int number : {SIGTERM, SIGINT, SIGHUP})
        signal(number, [](int wanted) { kill(program, wanted); });
    const Descriptor life(checked(syscall(SYS_pidfd_open, program, 0), "git"));
    pollfd polled[] = {{life.number(), POLLIN, 0}, {filters.wanted().number(), POLLIN, 0}};
    while (!polled[0].revents) {
        if (poll(polled, std::size(polled), -1) > 0 && polled[1].revents)
            filters.startWanted();
    }
    int status = 0;
    while (waitpid(program, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}
