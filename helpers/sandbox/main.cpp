#include "checked.h"
#include "commands.h"

#include <csignal>
#include <fcntl.h>
#include <iostream>
#include <sys/syscall.h>

using namespace std::string_literals;

static int run(int count, char **words)
{
    const Options options = readOptions(count, words);
    if (options.command == "inside")
        return runInside(options);
    if (options.command == "commands")
        return runCommands();
    if (options.command == "filter")
        return runFilter(options);
    // One open folder of the caller would show the program the whole disk.
    checked(syscall(SYS_close_range, options.hasLifeline ? 4 : 3, ~0U, 0), "close_range");
    signal(SIGPIPE, SIG_IGN);
    if (options.command == "git")
        return runGit(options);
    if (options.command == "git-inside")
        return runGitInside(options);
    if (options.command == "confined")
        return runConfined(options);
    if (options.command == "reach")
        return runReach(options);
    if (options.command == "walled")
        return Caller::serve(options.hasLifeline, [&](Caller &caller) { return runWalled(options, caller); });
    if (options.command == "open")
        return Caller::serve(options.hasLifeline, [&](Caller &caller) { return runOpen(options, caller); });
    if (options.command == "check")
        return check(options);
    if (options.command == "tidy")
        return tidy(options);
    throw std::invalid_argument("unknown command, see README.md");
}

int main(int count, char **words)
{
    try {
        // The program calls its shell like any other.
        if (count > 1 && words[1] == "-c"s)
            return runShell(words);
        return run(count, words);
    } catch (const std::exception &problem) {
        std::cerr << "brindlark-sandbox: " << problem.what() << '\n';
        return 125;
    }
}
