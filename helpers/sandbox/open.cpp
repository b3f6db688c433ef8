#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "process.h"
#include "Scratch.h"

#include <cstdlib>
#include <filesystem>
#include <sys/syscall.h>
#include <thread>

int runOpen(const Options &options, Caller &caller)
{
    const Scratch scratch(options.scratch, options.removesScratch);
    const pid_t program = startProcess([&] {
        setenv("SHELL", std::filesystem::read_symlink("/proc/self/exe").c_str(), 1);
        become(options.program[0], options.program);
    });
    leaveStreams();
    std::thread(reapAllBut, program).detach();
    const Descriptor life(checked(syscall(SYS_pidfd_open, program, 0), "program"));
    if (!caller.waitFor(life) && caller.wantsProgramAlone())
        return endAlone(program);
    return endAll(program);
}
