#include "Caller.h"

#include "checked.h"
#include "ending.h"
#include "process.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <iostream>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <vector>

static constexpr int endSignals[] = {SIGTERM, SIGINT, SIGHUP};

// Written once before the signals are heard.
static int toWorker = -1;

static int waitForWorker(pid_t worker)
{
    leaveStreams();
    for (const int number : endSignals)
        signal(number, [](int) { close(toWorker); });
    int status = 0;
    while (waitpid(worker, &status, 0) < 0 && errno == EINTR) {
    }
    return exitStatus(status);
}

int Caller::serve(bool hasLifeline, const std::function<int(Caller &)> &work)
{
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "pipe");
    Descriptor known(ends[0]), worker(ends[1]);
    const pid_t process = checked(fork(), "fork");
    if (process != 0) {
        toWorker = worker.number();
        known.close();
        if (hasLifeline)
            close(lifelineNumber);
        return waitForWorker(process);
    }

    int status = 125;
    try {
        worker.close();
        // Out of the reach of signals that are meant for the caller's process group.
        setsid();
        for (const int number : endSignals)
            signal(number, SIG_IGN);
        // What loses its parent becomes our child, so nothing below escapes.
        checked(prctl(PR_SET_CHILD_SUBREAPER, 1), "subreaper");
        if (hasLifeline)
            checked(fcntl(lifelineNumber, F_SETFD, FD_CLOEXEC), "lifeline");
        Caller caller(std::move(known), Descriptor(hasLifeline ? lifelineNumber : -1));
        status = work(caller);
    } catch (const std::exception &problem) {
        std::cerr << "brindlark-sandbox: " << problem.what() << std::endl;
    }
    // Threads of ours may still wait for the kernel, so no destructor of the process may run.
    _exit(status);
}

bool Caller::waitFor(std::span<const Descriptor> descriptors)
{
    std::vector<pollfd> polled = {{m_known.number(), 0, 0}, {m_lifeline.number(), POLLIN, 0}};
    for (const Descriptor &descriptor : descriptors)
        polled.push_back({descriptor.number(), POLLIN, 0});
    while (poll(polled.data(), polled.size(), -1) < 0 && errno == EINTR) {
    }
    char word;
    if (polled[1].revents & POLLIN)
        m_wantsProgramAlone = read(m_lifeline.number(), &word, 1) == 1;
    return !polled[0].revents && !polled[1].revents;
}
