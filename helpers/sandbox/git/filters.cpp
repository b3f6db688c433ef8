#include "filters.h"

#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "passing.h"
#include "process.h"
#include "repositories.h"

#include <array>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <random>
#include <span>
#include <sys/socket.h>
#include <sys/wait.h>

// Has a shell run each filter that the settings name between these two texts.
static void wrapFilters(const std::string &project, const std::string &before, const std::string &after)
{
    const std::string settings =
        gitOfUser({"-C", project, "config", "-z", "--get-regexp", "^filter[.].*[.](clean|smudge|process)$"});
    int count = 0;
    // "filter.lfs.clean<line feed>git-lfs clean -- %f<null>"
    for (std::size_t begin = 0, end; (end = settings.find('\0', begin)) != std::string::npos; begin = end + 1) {
        const std::string setting = settings.substr(begin, end - begin);
        const std::size_t line = setting.find('\n');
        const std::string filter = line == std::string::npos ? "" : setting.substr(line + 1);
        const std::string number = std::to_string(count++);
        setenv(("GIT_CONFIG_KEY_" + number).c_str(), setting.substr(0, line).c_str(), 1);
        // An empty one means none.
        setenv(("GIT_CONFIG_VALUE_" + number).c_str(), filter.empty() ? "" : (before + filter + after).c_str(), 1);
    }
    setenv("GIT_CONFIG_COUNT", std::to_string(count).c_str(), 1);
}

void letFiltersFollowLinks(const std::string &project)
{
    setenv("BRINDLARK_PROJECT", project.c_str(), 1);
    wrapFilters(project, "cd \"$BRINDLARK_PROJECT\" && unset GIT_DIR GIT_WORK_TREE GIT_CONFIG_COUNT || exit\n", "");
}

FiltersOutside::FiltersOutside(std::string project) : m_project(std::move(project))
{
    int ends[2];
    checked(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends), "filters");
    m_ours = Descriptor(ends[0]);
    m_gits = Descriptor(ends[1]);
}

void FiltersOutside::offerToGit() const
{
    // A shell uses the lower numbers itself.
    const int number = checked(fcntl(m_gits.number(), F_DUPFD, 100), "filters");
    setenv("BRINDLARK_FILTERS", std::to_string(number).c_str(), 1);
    setenv("BRINDLARK_SANDBOX", std::filesystem::read_symlink("/proc/self/exe").c_str(), 1);
    // Git has put a file's name into the text by then, with quotes of its own. No name may hold the last line.
    std::random_device random;
    const std::string end = "end " + std::to_string(random()) + std::to_string(random());
    wrapFilters(m_project, "exec \"$BRINDLARK_SANDBOX\" filter 3<<'" + end + "'\n", '\n' + end + '\n');

    const char *ssh = getenv("GIT_SSH_COMMAND");
    const std::string wanted = ssh ? ssh : "ssh";
    setenv("GIT_SSH_COMMAND",
        ("\"$BRINDLARK_SANDBOX\" filter -- /usr/bin/env \"GIT_PROTOCOL=$GIT_PROTOCOL\" " + wanted).c_str(), 1);
    // Else git looks for it in the name of our own program.
    setenv("GIT_SSH_VARIANT", "ssh", 0);
}

static void keepFilter(std::string command, std::vector<Descriptor> streams, const std::string &project)
{
    const pid_t shell = startProcess([&] {
        dup2(streams[0].number(), STDIN_FILENO);
        dup2(streams[1].number(), STDOUT_FILENO);
        checked(chdir(project.c_str()), project.c_str());
        std::string name = "sh", option = "-c";
        become("/bin/sh", {name.data(), option.data(), command.data(), nullptr});
    });
    const Descriptor news = std::move(streams[2]);
    streams.clear();
    int status = 0;
    waitpid(shell, &status, 0);
    const char result = char(exitStatus(status));
    [[maybe_unused]] const ssize_t size = write(news.number(), &result, 1);
}

void FiltersOutside::startWanted()
{
    // There can be one for each file, and each counts as a process until we reap it.
    std::erase_if(m_keepers, [](pid_t keeper) { return waitpid(keeper, nullptr, WNOHANG) != 0; });
    std::string command;
    std::vector<Descriptor> streams = receiveWith(m_ours.number(), command);
    if (streams.size() != 3)
        return;
    m_keepers.push_back(startProcess([&] {
        keepFilter(command, std::move(streams), m_project);
        _exit(0);
    }));
}

static std::string quoted(const std::vector<char *> &words)
{
    std::string command;
    for (const std::string word : std::span(words).first(words.size() - 1)) {
        command += " '";
        for (const char letter : word)
            command += letter == '\'' ? "'\\''" : std::string(1, letter);
        command += '\'';
    }
    return command;
}

// Passes on its streams, and ends as the filter does. The command stands after "--" or, with quotes of git, in a file.
int runFilter(const Options &options)
{
    // Git hands on what it has blocked, and ends a filter by one of these signals.
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    static constexpr int textNumber = 3;
    const std::string command =
        options.program.size() > 1 ? quoted(options.program) : readToEnd(Descriptor(textNumber));
    int ends[2];
    checked(pipe2(ends, O_CLOEXEC), "filter");
    const Descriptor news(ends[0]);
    Descriptor theirs(ends[1]);
    const char *socket = getenv("BRINDLARK_FILTERS");
    const std::array streams = {STDIN_FILENO, STDOUT_FILENO, theirs.number()};
    checked(socket && sendWith(std::atoi(socket), command, streams) ? 0 : -1, "filter");
    theirs.close();
    unsigned char status = 125;
    while (read(news.number(), &status, 1) < 0 && errno == EINTR) {
    }
    return status;
}
