#include "platform/quitOnSignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

static int heard[2];

void quitOnSignals()
{
    if (pipe2(heard, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    auto *notifier = new QSocketNotifier(heard[0], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, &QCoreApplication::quit);

    // Child processes get the signals' usual effect back. Blocking the signals here would block them there as well.
    struct sigaction action = {};
    // Hardly anything is allowed in a signal handler, but write() is.
    action.sa_handler = [](int) { [[maybe_unused]] const ssize_t written = write(heard[1], "", 1); };
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        sigaction(signal, &action, nullptr);
}
