#include "handOver.h"

#include "checked.h"
#include "commands.h"
#include "ending.h"
#include "freeSpace.h"
#include "landlock.h"
#include "Output.h"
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

namespace {
/// Stays until the command has ended and all that it has started to print. When the stand-in is killed before the
/// command is over, the command goes with it.
class Keeper
{
public:
    Keeper(Descriptor standIn, const std::string &command, std::vector<Descriptor> streams, bool hasWalls);

    void keep();

private:
    void start(const std::string &command, const Descriptor &input, bool hasWalls);
    void end(int signal);
    void tellStatus();
    /// False when the stand-in was killed.
    bool hearStandIn();
    void finishOutputs();
    void passOn(Output &output);
    void limitOutputs();
    std::size_t printed() const { return m_outputs[0].size() + m_outputs[1].size(); }

    Descriptor m_standIn;
    std::array<Output, 2> m_outputs;
    /// Whoever hears output and errors as one wants them in their order.
    const std::size_t m_errors;
    pid_t m_bash = 0;
    /// Open as long as the shell runs.
    Descriptor m_life;
    bool m_wasStopped = false;
    std::chrono::steady_clock::time_point m_over;
};
}

Keeper::Keeper(Descriptor standIn, const std::string &command, std::vector<Descriptor> streams, bool hasWalls)
    : m_standIn(std::move(standIn))
    , m_outputs{Output(std::move(streams[1])), Output(std::move(streams[2]))}
    , m_errors(m_outputs[0].hasSameTarget(m_outputs[1]) ? 0 : 1)
{
    start(command, streams[0], hasWalls);
    // With the streams goes the command's input: whoever writes to a command notices when it has closed that.
    for (Output &output : m_outputs)
        output.commands().close();
}

void Keeper::start(const std::string &command, const Descriptor &input, bool hasWalls)
{
    m_bash = startProcess([&] {
        becomeBash(command, {input.number(), m_outputs[0].commands().number(), m_outputs[m_errors].commands().number()},
            hasWalls);
    });
    m_life = Descriptor(checked(syscall(SYS_pidfd_open, m_bash, 0), "command"));
}

void Keeper::end(int signal)
{
    m_wasStopped = true;
    // It may not have a group yet.
    if (kill(-m_bash, signal) != 0)
        kill(m_bash, signal);
}

void Keeper::tellStatus()
{
    int waited = 0;
    waitpid(m_bash, &waited, 0);
    const EndOfCommand news = {exitStatus(waited), printed(), WIFSIGNALED(waited) ? WTERMSIG(waited) : 0, m_wasStopped};
    [[maybe_unused]] const ssize_t sent = send(m_standIn.number(), &news, sizeof news, MSG_NOSIGNAL);
    m_standIn.close();
}

bool Keeper::hearStandIn()
{
    char signal = 0;
    const bool isThere = read(m_standIn.number(), &signal, 1) == 1;
    end(isThere ? signal : SIGKILL);
    return isThere;
}

// The shell has ended, and what it has started had its time.
void Keeper::finishOutputs()
{
    for (Output &output : m_outputs)
        output.finish();
    if (!m_outputs[0].isHeard() && !m_outputs[1].isHeard())
        tellStatus();
}

void Keeper::passOn(Output &output)
{
    if (output.goOn())
        return;
    if (m_life.isOpen())
        output.end({});
    else
        output.silence();
}

void Keeper::limitOutputs()
{
    if (!m_standIn.isOpen() || printed() <= mostOutput || !(m_outputs[0].isOpen() || m_outputs[1].isOpen()))
        return;
    end(SIGKILL);
    m_outputs[0].end({});
    m_outputs[1].end(tooMuchOutput);
}

void Keeper::keep()
{
    while (m_life.isOpen() || m_outputs[0].isOpen() || m_outputs[1].isOpen()) {
        const bool isEnding = m_standIn.isOpen() && !m_life.isOpen();
        std::array polled = {pollfd{m_standIn.number(), POLLIN, 0}, pollfd{m_life.number(), POLLIN, 0},
            m_outputs[0].polled(), m_outputs[1].polled()};
        poll(polled.data(), polled.size(), isEnding ? 20 : -1);
        if (isEnding && std::chrono::steady_clock::now() > m_over) {
            finishOutputs();
            if (!m_standIn.isOpen())
                continue;
        }
        if (polled[0].revents && !hearStandIn())
            break;
        if (polled[1].revents) {
            m_life.close();
            m_over = std::chrono::steady_clock::now() + lastWords;
        }
        for (std::size_t i = 0; i < m_outputs.size(); ++i)
            if (polled[2 + i].revents)
                passOn(m_outputs[i]);
        limitOutputs();
    }
    if (m_standIn.isOpen())
        tellStatus();
}

static void keepCommand(Descriptor standIn, bool hasWalls)
{
    std::string command;
    std::vector<Descriptor> streams = receiveWith(standIn.number(), command);
    if (streams.size() != streamCount)
        return;
    signal(SIGCHLD, SIG_DFL);
    signal(SIGPIPE, SIG_IGN);
    Keeper(std::move(standIn), command, std::move(streams), hasWalls).keep();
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
