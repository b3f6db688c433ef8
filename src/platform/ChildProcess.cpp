#include "platform/ChildProcess.h"

#include "platform/Descriptor.h"

#include <csignal>
#include <deque>
#include <fcntl.h>
#include <mutex>
#include <optional>
#include <poll.h>
#include <spawn.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {
struct SpawnActions
{
    posix_spawn_file_actions_t value;
    SpawnActions() { posix_spawn_file_actions_init(&value); }
    ~SpawnActions() { posix_spawn_file_actions_destroy(&value); }
    Q_DISABLE_COPY(SpawnActions)
};

struct SpawnAttributes
{
    posix_spawnattr_t value;
    SpawnAttributes() { posix_spawnattr_init(&value); }
    ~SpawnAttributes() { posix_spawnattr_destroy(&value); }
    Q_DISABLE_COPY(SpawnAttributes)
};
}

using Clock = std::chrono::steady_clock;

// How long output is still read after the program's own end, when others hold its pipes open.
static constexpr auto lastOutput = 500ms;

/// What the main thread and the thread of the pipes share.
struct ChildProcess::Pipes
{
    // A large text leaves in hundreds of pieces, so the rest of it is never copied.
    struct Writing
    {
        QByteArray bytes;
        qsizetype sent = 0;
    };

    Reader readOutput;
    Reader readErrors;
    Descriptor input;
    Descriptor output;
    Descriptor errors;
    bool hasLifeline = false;
    Program::WithoutOwner withoutOwner = {};
    Descriptor news{eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)};

    std::mutex mutex;
    // All below is guarded by the mutex.
    ChildProcess *owner = nullptr;
    Descriptor lifeline;
    /// None once it has been waited for, when another process can have its number.
    pid_t process = 0;
    std::deque<QByteArray> toWrite;
    bool closesInput = false;
    std::optional<Clock::time_point> killTime;

    void serve();
    void readFrom(Descriptor &stream, const Reader &reader);
    bool hasOwner()
    {
        const std::lock_guard lock(mutex);
        return owner;
    }
    bool writeNext(Writing &writing);
    std::optional<Clock::time_point> killWhenDue();
    void tell()
    {
        const std::uint64_t one = 1;
        [[maybe_unused]] const auto written = ::write(news.number(), &one, sizeof one);
    }
};

static std::vector<char *> pointersTo(const QList<QByteArray> &texts)
{
    std::vector<char *> pointers;
    for (const QByteArray &text : texts)
        pointers.push_back(const_cast<char *>(text.constData()));
    pointers.push_back(nullptr);
    return pointers;
}

// For what we write to a pair of sockets, because a write to a socket can do without SIGPIPE.
static std::pair<Descriptor, Descriptor> newSockets()
{
    int ends[2] = {-1, -1};
    [[maybe_unused]] const int result = socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends);
    return {Descriptor(ends[0]), Descriptor(ends[1])};
}

static std::pair<Descriptor, Descriptor> newPipe()
{
    int ends[2] = {-1, -1};
    [[maybe_unused]] const int result = pipe2(ends, O_CLOEXEC);
    return {Descriptor(ends[0]), Descriptor(ends[1])};
}

// Lets the program itself read what it writes. Without a reader it would end at its next word. As nobody empties the
// pipe then, it is as large as it can be: a program that fills it waits for ever.
static void addReader(Descriptor &pipe)
{
    const QByteArray name = "/proc/self/fd/" + QByteArray::number(pipe.number());
    if (Descriptor both(open(name.constData(), O_RDWR | O_CLOEXEC)); both.isOpen())
        pipe = std::move(both);
    fcntl(pipe.number(), F_SETPIPE_SZ, 1024 * 1024);
}

// The process, or 0 when the program can't be started.
static pid_t spawn(const Program &program, const Descriptor &input, const Descriptor &output, const Descriptor &errors,
    const Descriptor &lifeline)
{
    SpawnActions actions;
    posix_spawn_file_actions_addchdir_np(&actions.value, program.folder.constData());
    posix_spawn_file_actions_adddup2(&actions.value, input.number(), 0);
    posix_spawn_file_actions_adddup2(&actions.value, output.number(), 1);
    posix_spawn_file_actions_adddup2(&actions.value, errors.number(), 2);
    if (lifeline.isOpen())
        posix_spawn_file_actions_adddup2(&actions.value, lifeline.number(), 3);
    // The web engine leaves its sockets open for every child. Its own processes would not notice the end of ours for as
    // long as one holds them.
    posix_spawn_file_actions_addclosefrom_np(&actions.value, lifeline.isOpen() ? 4 : 3);
    SpawnAttributes attributes;
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    // A job in the background of our terminal is halted when it asks there. Without a terminal its question fails.
    posix_spawnattr_setflags(&attributes.value, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    posix_spawnattr_setsigmask(&attributes.value, &none);
    posix_spawnattr_setsigdefault(&attributes.value, &all);

    pid_t process = 0;
    const std::vector<char *> arguments = pointersTo(QList{program.path} + program.arguments);
    const std::vector<char *> environment = pointersTo(program.environment);
    const int error = posix_spawn(
        &process, program.path.constData(), &actions.value, &attributes.value, arguments.data(), environment.data());
    return error == 0 ? process : 0;
}

// Hands on what has come, and closes the stream at its end.
void ChildProcess::Pipes::readFrom(Descriptor &stream, const Reader &reader)
{
    static constexpr qsizetype most = 64 * 1024;
    QByteArray bytes(most, Qt::Uninitialized);
    const ssize_t count = ::read(stream.number(), bytes.data(), most);
    if (count < 0 && errno == EINTR)
        return;
    if (count <= 0) {
        stream.close();
    } else if (reader && hasOwner()) {
        bytes.truncate(count);
        reader(bytes);
    }
}

// Sends what the program takes now, and keeps the rest. True while there is more.
bool ChildProcess::Pipes::writeNext(Writing &writing)
{
    if (writing.sent == writing.bytes.size()) {
        writing = {};
        const std::lock_guard lock(mutex);
        if (toWrite.empty()) {
            if (closesInput)
                input.close();
            return false;
        }
        writing.bytes = std::move(toWrite.front());
        toWrite.pop_front();
    }
    const QByteArrayView rest = QByteArrayView(writing.bytes).sliced(writing.sent);
    const ssize_t count = send(input.number(), rest.data(), rest.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    if (count < 0 && errno != EAGAIN && errno != EINTR) {
        input.close();
        const std::lock_guard lock(mutex);
        if (owner)
            QMetaObject::invokeMethod(owner, &ChildProcess::writeFailed, Qt::QueuedConnection);
    } else if (count > 0) {
        writing.sent += count;
    }
    return true;
}

std::optional<Clock::time_point> ChildProcess::Pipes::killWhenDue()
{
    const std::lock_guard lock(mutex);
    if (killTime && Clock::now() >= *killTime) {
        kill(-process, SIGKILL);
        killTime.reset();
    }
    return killTime;
}

static int untilMilliseconds(const std::optional<Clock::time_point> &time)
{
    if (!time)
        return -1;
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(*time - Clock::now());
    return int(std::max(left, 0ms).count());
}

void ChildProcess::Pipes::serve()
{
    const Descriptor life(int(syscall(SYS_pidfd_open, process, 0)));
    std::optional<Clock::time_point> readEnd;
    Writing writing;
    while (!readEnd || (Clock::now() < *readEnd && (output.isOpen() || errors.isOpen()))) {
        const std::optional<Clock::time_point> killTime = killWhenDue();
        const bool isWriting = input.isOpen() && writeNext(writing);
        pollfd polled[] = {{news.number(), POLLIN, 0}, {readEnd ? -1 : life.number(), POLLIN, 0},
            {output.number(), POLLIN, 0}, {errors.number(), POLLIN, 0}, {isWriting ? input.number() : -1, POLLOUT, 0}};
        poll(polled, std::size(polled), untilMilliseconds(readEnd ? readEnd : killTime));
        if (polled[0].revents) {
            std::uint64_t count;
            [[maybe_unused]] const auto read = ::read(news.number(), &count, sizeof count);
        }
        if (polled[1].revents)
            readEnd = Clock::now() + lastOutput;
        if (polled[2].revents)
            readFrom(output, readOutput);
        if (polled[3].revents)
            readFrom(errors, readErrors);
    }

    int status = 0;
    const std::lock_guard lock(mutex);
    if ((!owner && withoutOwner != Program::WithoutOwner::isInterrupted) || killTime)
        kill(-process, SIGKILL); // Those of the group that outlived the program.
    waitpid(std::exchange(process, 0), &status, 0);
    if (!owner)
        return;
    const ProgramEnd end{true, WIFSIGNALED(status) ? WTERMSIG(status) : 0, WIFEXITED(status) ? WEXITSTATUS(status) : 0};
    QMetaObject::invokeMethod(owner, [owner = owner, end] { owner->finish(end); }, Qt::QueuedConnection);
}

ChildProcess::ChildProcess(const Program &program, Reader output, Reader errors) : m_pipes(std::make_shared<Pipes>())
{
    auto [input, childInput] = newSockets();
    auto [ourOutput, childOutput] = newPipe();
    // Four times the usual, so that a program with much to say goes on while we read.
    fcntl(ourOutput.number(), F_SETPIPE_SZ, 256 * 1024);
    auto [ourErrors, childErrors] = newPipe();
    if (program.withoutOwner == Program::WithoutOwner::isInterrupted) {
        addReader(childOutput);
        addReader(childErrors);
    }
    m_pipes->readOutput = std::move(output);
    m_pipes->readErrors = std::move(errors);
    m_pipes->input = std::move(input);
    m_pipes->output = std::move(ourOutput);
    m_pipes->errors = std::move(ourErrors);
    m_pipes->owner = this;
    m_pipes->hasLifeline = program.hasLifeline;
    m_pipes->withoutOwner = program.withoutOwner;
    Descriptor childLifeline;
    if (program.hasLifeline)
        std::tie(m_pipes->lifeline, childLifeline) = newSockets();
    m_pipes->process = spawn(program, childInput, childOutput, childErrors, childLifeline);
    if (m_pipes->process)
        std::thread([pipes = m_pipes] { pipes->serve(); }).detach();
    else
        QMetaObject::invokeMethod(this, [this] { finish({}); }, Qt::QueuedConnection);
}

ChildProcess::~ChildProcess()
{
    using WithoutOwner = Program::WithoutOwner;
    if (m_pipes->hasLifeline || m_pipes->withoutOwner == WithoutOwner::isTerminated)
        terminate();
    const std::lock_guard lock(m_pipes->mutex);
    m_pipes->owner = nullptr;
    if (!m_pipes->process || m_pipes->hasLifeline)
        return;
    if (m_pipes->withoutOwner == WithoutOwner::isKilled)
        kill(-m_pipes->process, SIGKILL);
    else if (m_pipes->withoutOwner == WithoutOwner::isInterrupted)
        kill(-m_pipes->process, SIGINT);
}

void ChildProcess::write(const QByteArray &bytes)
{
    if (bytes.isEmpty())
        return;
    const std::lock_guard lock(m_pipes->mutex);
    m_pipes->toWrite.push_back(bytes);
    m_pipes->tell();
}

void ChildProcess::closeInput()
{
    const std::lock_guard lock(m_pipes->mutex);
    m_pipes->closesInput = true;
    m_pipes->tell();
}

void ChildProcess::terminate(std::chrono::milliseconds grace)
{
    const std::lock_guard lock(m_pipes->mutex);
    if (m_pipes->hasLifeline)
        m_pipes->lifeline.close();
    if (m_pipes->hasLifeline || !m_pipes->process || m_pipes->killTime)
        return;
    kill(-m_pipes->process, SIGTERM);
    m_pipes->killTime = Clock::now() + grace;
    m_pipes->tell();
}

void ChildProcess::terminateAlone()
{
    {
        const std::lock_guard lock(m_pipes->mutex);
        if (m_pipes->lifeline.isOpen())
            send(m_pipes->lifeline.number(), "a", 1, MSG_NOSIGNAL);
    }
    terminate();
}

void ChildProcess::finish(const ProgramEnd &end)
{
    m_isRunning = false;
    emit ended(end);
}
