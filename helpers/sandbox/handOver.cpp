#include "handOver.h"

#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "freeSpace.h"
#include "landlock.h"
#include "passing.h"
#include "process.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <climits>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <iostream>
#include <limits>
#include <poll.h>
#include <span>
#include <stdexcept>
#include <string>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <vector>

using namespace std::chrono_literals;

static constexpr std::size_t streamCount = 3;

// ---- Beside the command

// The program keeps all that a command prints, in its memory and on the disk. No build prints as much.
static constexpr std::size_t mostOutput = 100'000'000;
static constexpr std::string_view tooMuchOutput =
    "\nBrindlark ended this command, because it had printed 100 MB. Send such output to a file.\n";

namespace {
/// Passes on what a command prints, to its standard output or error.
class Output
{
public:
    explicit Output(Descriptor target) : m_target(std::move(target))
    {
        int ends[2];
        checked(pipe2(ends, O_CLOEXEC), "command");
        m_source = Descriptor(ends[0]);
        m_commands = Descriptor(ends[1]);
    }
    Output(const Output &) = delete;

    /// The end for the command. Others must let go of it, or the output never ends.
    Descriptor &commands() { return m_commands; }
    bool isOpen() const { return m_source.isOpen(); }
    std::size_t size() const { return m_size; }

    pollfd polled() const
    {
        return m_waiting.empty() ? pollfd{m_source.number(), POLLIN, 0} : pollfd{m_target.number(), POLLOUT, 0};
    }
    /// Somebody hears what is printed.
    bool isHeard() const { return m_target.isOpen(); }
    /// When there is something to do. False when nobody wants the rest.
    bool goOn()
    {
        if (m_waiting.empty()) {
            const ssize_t size = read(m_source.number(), m_bytes.data(), std::min(m_bytes.size(), m_rest));
            m_waiting = {m_bytes.data(), std::size_t(std::max<ssize_t>(size, 0))};
            m_size += m_waiting.size();
            if (size <= 0)
                m_source.close();
            if (!m_target.isOpen())
                m_waiting = {};
            else if (m_rest != all)
                m_rest -= m_waiting.size();
            return true;
        }
        // So little never has to wait.
        const ssize_t size =
            write(m_target.number(), m_waiting.data(), std::min<std::size_t>(m_waiting.size(), PIPE_BUF));
        if (size < 0 && errno != EAGAIN)
            return false;
        m_waiting.remove_prefix(std::size_t(std::max<ssize_t>(size, 0)));
        return true;
    }
    /// Passes on no more than what is printed already. Call it until nobody hears the rest.
    void finish()
    {
        int unread = 0;
        if (m_rest == all)
            m_rest = ioctl(m_source.number(), FIONREAD, &unread) == 0 ? std::size_t(unread) : 0;
        if (m_rest == 0 && m_waiting.empty())
            silence();
    }
    /// Nobody hears the rest. It is still read, because a server would fail at its next line without a reader.
    void silence()
    {
        m_target.close();
        m_waiting = {};
        m_rest = all;
    }
    /// With a last sentence.
    void end(std::string_view sentence)
    {
        [[maybe_unused]] const ssize_t size = write(m_target.number(), sentence.data(), sentence.size());
        m_waiting = {};
        m_source.close();
    }

private:
    Descriptor m_target;
    Descriptor m_source;
    Descriptor m_commands;
    std::array<char, 64 * 1024> m_bytes;
    std::string_view m_waiting;
    std::size_t m_size = 0;
    static constexpr std::size_t all = std::numeric_limits<std::size_t>::max();
    std::size_t m_rest = all;
};
}

static bool isSameFile(const Descriptor &one, const Descriptor &other)
{
    struct stat first, second;
    return fstat(one.number(), &first) == 0 && fstat(other.number(), &second) == 0 && first.st_dev == second.st_dev &&
           first.st_ino == second.st_ino;
}

static void becomeBash(const std::string &command, const std::array<int, streamCount> &streams, bool hasWalls)
{
    // The program ends the group of a command that shall end.
    setsid();
    for (std::size_t i = 0; i < streamCount; ++i)
        checked(dup2(streams[i], int(i)), "command");
    std::string shell = "bash", texts = command;
    std::vector<char *> words = {shell.data()};
    for (std::size_t at = texts.find('\0'); at != std::string::npos; at = texts.find('\0', at + 1))
        words.push_back(texts.data() + at + 1);
    words.push_back(nullptr);
    checked(chdir(texts.c_str()), texts.c_str());
    if (hasWalls)
        enterOwnDomain();
    become("/bin/bash", words);
}

// The program waits as long as anybody has its streams, and ends a server that the command has left running with it. So
// the command is over a while after its shell. Until then the server can say where it listens.
static constexpr auto lastWords = 2s;

// Stays until the command has ended and all that it has started to print. When the stand-in is killed before the
// command is over, the command goes with it.
static void keepCommand(Descriptor standIn, bool hasWalls)
{
    std::string command;
    std::vector<Descriptor> streams = receiveWith(standIn.number(), command);
    if (streams.size() != streamCount)
        return;
    signal(SIGCHLD, SIG_DFL);
    signal(SIGPIPE, SIG_IGN);
    // Whoever hears output and errors as one wants them in their order.
    const std::size_t errors = isSameFile(streams[1], streams[2]) ? 0 : 1;
    std::array outputs = {Output(std::move(streams[1])), Output(std::move(streams[2]))};
    const pid_t bash = startProcess([&] {
        becomeBash(command, {streams[0].number(), outputs[0].commands().number(), outputs[errors].commands().number()},
            hasWalls);
    });
    // Whoever writes to a command notices when it has closed its input.
    streams.clear();
    for (Output &output : outputs)
        output.commands().close();

    Descriptor life(checked(syscall(SYS_pidfd_open, bash, 0), "command"));
    bool wasStopped = false;
    const auto end = [&](int number) {
        wasStopped = true;
        // It may not have a group yet.
        if (kill(-bash, number) != 0)
            kill(bash, number);
    };
    const auto tellStatus = [&] {
        int waited = 0;
        waitpid(bash, &waited, 0);
        const EndOfCommand news = {exitStatus(waited), outputs[0].size() + outputs[1].size(),
            WIFSIGNALED(waited) ? WTERMSIG(waited) : 0, wasStopped};
        [[maybe_unused]] const ssize_t sent = send(standIn.number(), &news, sizeof news, MSG_NOSIGNAL);
        standIn.close();
    };
    std::chrono::steady_clock::time_point over;
    while (life.isOpen() || outputs[0].isOpen() || outputs[1].isOpen()) {
        std::array polled = {pollfd{standIn.number(), POLLIN, 0}, pollfd{life.number(), POLLIN, 0}, outputs[0].polled(),
            outputs[1].polled()};
        const bool isWaiting = standIn.isOpen() && !life.isOpen();
        poll(polled.data(), polled.size(), isWaiting ? 20 : -1);
        if (isWaiting && std::chrono::steady_clock::now() > over) {
            for (Output &output : outputs)
                output.finish();
            if (!outputs[0].isHeard() && !outputs[1].isHeard()) {
                tellStatus();
                continue;
            }
        }
        char number = 0;
        if (polled[0].revents && read(standIn.number(), &number, 1) != 1) {
            end(SIGKILL);
            break;
        }
        if (number != 0)
            end(number);
        if (polled[1].revents) {
            life.close();
            over = std::chrono::steady_clock::now() + lastWords;
        }
        for (std::size_t i = 0; i < outputs.size(); ++i) {
            if (!polled[2 + i].revents || outputs[i].goOn())
                continue;
            if (life.isOpen())
                outputs[i].end({});
            else
                outputs[i].silence();
        }
        if (standIn.isOpen() && outputs[0].size() + outputs[1].size() > mostOutput &&
            (outputs[0].isOpen() || outputs[1].isOpen())) {
            end(SIGKILL);
            outputs[0].end({});
            outputs[1].end(tooMuchOutput);
        }
    }
    if (standIn.isOpen())
        tellStatus();
}

// ---- In the program's walls

static int toKeeper = -1;

static void handOnSignal(int number)
{
    const char byte = char(number);
    [[maybe_unused]] const ssize_t sent = write(toKeeper, &byte, 1);
}

// The command may outlive the shell for which the program takes us.
static void startKeeper(Descriptor &keeper, Descriptor standIn)
{
    if (checked(fork(), "command") != 0)
        return;
    keeper.close();
    setsid();
    leaveStreams();
    dup2(STDOUT_FILENO, STDERR_FILENO);
    keepCommand(std::move(standIn), false);
    _exit(0);
}

bool askOutside(const Descriptor &socket, const char *address)
{
    sockaddr_un named = {};
    named.sun_family = AF_UNIX;
    std::strcpy(named.sun_path, address);
    return connect(socket.number(), reinterpret_cast<sockaddr *>(&named), sizeof named) == 0;
}

EndOfCommand handOver(char **words, bool hasWalls)
{
    int ends[2];
    checked(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends), "command");
    Descriptor keeper(ends[0]), standIn(ends[1]);
    if (hasWalls)
        checked(askOutside(standIn, commandsAddress) ? 0 : -1, "command");
    else
        startKeeper(keeper, std::move(standIn));
    standIn.close();

    toKeeper = keeper.number();
    for (const int number : {SIGTERM, SIGINT, SIGHUP})
        signal(number, handOnSignal);
    // The folder, and the shell's words without its name.
    std::string command = std::filesystem::current_path();
    for (char **word = words + 1; *word; ++word)
        command += '\0' + std::string(*word);
    if (command.size() > longestMessage)
        throw std::length_error("The command is too long.");
    static constexpr std::array streams = {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO};
    checked(sendWith(keeper.number(), std::move(command), streams) ? 0 : -1, "command");

    EndOfCommand news;
    ssize_t size;
    while ((size = read(keeper.number(), &news, sizeof news)) < 0 && errno == EINTR) {
    }
    if (size == sizeof news)
        return news;
    // All of them were ended at once.
    if (freeSpace() < lowSpace)
        dprintf(STDERR_FILENO, "\nAll running commands were ended, because the disk is nearly full.\n");
    return {.status = 128 + SIGKILL, .wasStopped = true};
}

// ---- In the commands' walls

// Nobody inside can forge this origin.
static void endWhenAskedFromOutside(int, siginfo_t *signal, void *)
{
    if (signal->si_code == SI_USER && signal->si_pid == 0)
        _exit(0);
}

// Until there is a new command. What the others have started may write on for ever, so all end when the disk is nearly
// full. Where little was free anyway, they may use most of it.
static void keepSpaceFree()
{
    static constexpr std::uint64_t bytesPerSecond = 10'000'000'000; // No disk is faster.
    std::uint64_t limit = std::min(lowSpace, freeSpace() / 4);
    do {
        const std::uint64_t space = freeSpace();
        if (space < limit) {
            kill(-1, SIGKILL);
            limit = space / 4;
        }
        const bool isAlone = kill(-1, 0) != 0;
        // None at all means for ever.
        const timeval pause = {
            isAlone ? 0 : time_t(std::min<std::uint64_t>((space - limit) / bytesPerSecond, 10)), isAlone ? 0 : 100'000};
        setsockopt(STDIN_FILENO, SOL_SOCKET, SO_RCVTIMEO, &pause, sizeof pause);
        // Not poll(), which fails when a command has taken our right to open files.
    } while (recv(STDIN_FILENO, nullptr, 0, MSG_PEEK) < 0);
}

int runCommands()
{
    // As the first process of its sandbox it would not even hear this signal.
    struct sigaction ending = {};
    ending.sa_sigaction = endWhenAskedFromOutside;
    ending.sa_flags = SA_SIGINFO | SA_RESTART;
    sigaction(SIGTERM, &ending, nullptr);
    // None of them is waited for here.
    signal(SIGCHLD, SIG_IGN);
    for (;;) {
        keepSpaceFree();
        std::string text;
        std::vector<Descriptor> standIns = receiveWith(STDIN_FILENO, text);
        if (text.empty())
            return 0;
        // A command can have taken all processes or files. This one fails then, as soon as we let go of its stand-in.
        if (standIns.empty())
            continue;
        try {
            startProcess([&] {
                hearSignals();
                keepCommand(std::move(standIns.front()), true);
                _exit(0);
            });
        } catch (const std::system_error &problem) {
            std::cerr << "brindlark-sandbox: " << problem.what() << std::endl;
        }
    }
}
