#include "connections.h"

#include "handOver.h"
#include "passing.h"
#include "platform/agentAddress.h"
#include "process.h"

#include <arpa/inet.h>
#include <cstddef>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <memory>
#include <netinet/in.h>
#include <optional>
#include <poll.h>
#include <seccomp.h>
#include <string>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <sys/un.h>
#include <thread>

namespace {
/// An address as the program gave it, in our own memory: in its own it could change after we have looked.
struct Address
{
    sockaddr_storage bytes = {};
    socklen_t length = 0;
};
}

// The four bytes of an IPv4 address, also of one that IPv6 wraps, or null.
static std::uint8_t *internetNumber(Address &address)
{
    auto *bytes = reinterpret_cast<std::uint8_t *>(&address.bytes);
    if (address.bytes.ss_family == AF_INET && address.length >= sizeof(sockaddr_in))
        return bytes + offsetof(sockaddr_in, sin_addr);
    if (address.bytes.ss_family != AF_INET6 || address.length < sizeof(sockaddr_in6))
        return nullptr;
    in6_addr number;
    std::memcpy(&number, bytes + offsetof(sockaddr_in6, sin6_addr), sizeof number);
    return IN6_IS_ADDR_V4MAPPED(&number) ? bytes + offsetof(sockaddr_in6, sin6_addr) + 12 : nullptr;
}

static bool isThisComputer(Address &address, bool isForProgram)
{
    if (std::uint8_t *number = internetNumber(address)) {
        const in_addr_t loopback = htonl(INADDR_LOOPBACK), any = htonl(INADDR_ANY), programs = inet_addr(agentAddress);
        // Else it would mean whichever address the socket is bound to.
        if (std::memcmp(number, &any, sizeof any) == 0)
            std::memcpy(number, &loopback, sizeof loopback);
        const bool isPrograms = number[1] >= firstOfAgents || std::memcmp(number, &programs, sizeof programs) == 0;
        return number[0] == IN_LOOPBACKNET && (isForProgram || !isPrograms);
    }
    if (address.bytes.ss_family == AF_INET6 && address.length >= sizeof(sockaddr_in6)) {
        sockaddr_in6 internet;
        std::memcpy(&internet, &address.bytes, sizeof internet);
        return IN6_IS_ADDR_LOOPBACK(&internet.sin6_addr) || IN6_IS_ADDR_UNSPECIFIED(&internet.sin6_addr);
    }
    // A local socket belongs to a service outside: the desktop, its buses, containers, the keys for ssh.
    return false;
}

static bool isNamed(const Address &address, const char *name)
{
    const auto *bytes = reinterpret_cast<const char *>(&address.bytes);
    return address.bytes.ss_family == AF_UNIX &&
           std::strncmp(bytes + offsetof(sockaddr_un, sun_path), name, sizeof sockaddr_un::sun_path) == 0;
}

// Nothing leaves through another network card, whatever the routes say.
static bool tieToLoopback(const Descriptor &socket)
{
    static constexpr int bindToCard = 62; // SO_BINDTOIFINDEX
    const int loopback = 1;
    int card = 0;
    socklen_t size = sizeof card;
    // A second attempt with the same socket finds it tied, and may not tie it again.
    getsockopt(socket.number(), SOL_SOCKET, bindToCard, &card, &size);
    return card == loopback || setsockopt(socket.number(), SOL_SOCKET, bindToCard, &loopback, sizeof loopback) == 0;
}

// The process that the calling thread belongs to ("Tgid:"), or that one's parent ("PPid:").
static pid_t processOf(pid_t thread, std::string_view relation)
{
    std::ifstream status("/proc/" + std::to_string(thread) + "/status");
    for (std::string word; status >> word;)
        if (word == relation && status >> thread)
            break;
    return thread;
}

static std::optional<Address> addressOf(const seccomp_notif &call)
{
    Address address;
    address.length = socklen_t(call.data.args[2]);
    if (address.length < sizeof(sa_family_t) || address.length > sizeof address.bytes)
        return {};
    const iovec ours = {&address.bytes, address.length};
    const iovec theirs = {reinterpret_cast<void *>(call.data.args[1]), address.length};
    if (process_vm_readv(pid_t(call.pid), &ours, 1, &theirs, 1, 0) != ssize_t(address.length))
        return {};
    return address;
}

static Descriptor socketOf(const seccomp_notif &call)
{
    const Descriptor process(int(syscall(SYS_pidfd_open, processOf(pid_t(call.pid), "Tgid:"), 0)));
    return Descriptor(int(syscall(SYS_pidfd_getfd, process.number(), int(call.data.args[0]), 0)));
}

static void answer(int listener, std::uint64_t call, int error)
{
    seccomp_notif_resp response = {call, 0, -error, 0};
    seccomp_notify_respond(listener, &response);
}

// We connect the program's socket for it. To let it do so itself would be to trust that the address is still the same.
static void judge(int listener, const seccomp_notif &call, const Descriptor &commands)
{
    std::optional<Address> address = addressOf(call);
    auto socket = std::make_shared<Descriptor>(socketOf(call));
    // The number of a process that is gone may belong to another one by now.
    const bool isStillThere = seccomp_notify_id_valid(listener, call.id) == 0;
    const bool isKnown = address && socket->isOpen() && isStillThere;
    if (isKnown && commands.isOpen() && isNamed(*address, commandsAddress)) {
        const int number = socket->number();
        answer(listener, call.id, sendWith(commands.number(), "command", {&number, 1}) ? 0 : ECONNREFUSED);
        return;
    }
    if (isKnown && commands.isOpen() && isNamed(*address, idleAddress)) {
        answer(listener, call.id, isIdle(processOf(pid_t(call.pid), "PPid:")) ? 0 : EAGAIN);
        return;
    }
    if (!isKnown || !isThisComputer(*address, commands.isOpen()) || !tieToLoopback(*socket)) {
        answer(listener, call.id, EACCES);
        return;
    }
    const bool canWait = !(fcntl(socket->number(), F_GETFL) & O_NONBLOCK);
    const auto connectAndAnswer = [listener, id = call.id, address = *address, socket = std::move(socket)] {
        const bool isDone =
            connect(socket->number(), reinterpret_cast<const sockaddr *>(&address.bytes), address.length) == 0;
        answer(listener, id, isDone ? 0 : errno);
    };
    if (!canWait) {
        connectAndAnswer();
        return;
    }
    try {
        // One that waits must not hold up the others.
        std::thread(connectAndAnswer).detach();
    } catch (const std::system_error &) {
        // Too many wait already.
        answer(listener, call.id, EAGAIN);
    }
}

void serveConnections(const Descriptor &listener, const Descriptor &commands)
{
    // Without it the library finds no way to receive anything.
    seccomp_api_get();
    seccomp_notif *call = nullptr;
    seccomp_notif_resp *unused = nullptr;
    if (seccomp_notify_alloc(&call, &unused) != 0)
        return;
    for (;;) {
        pollfd polled = {listener.number(), POLLIN, 0};
        poll(&polled, 1, -1);
        if (polled.revents & (POLLHUP | POLLERR | POLLNVAL))
            return;
        if (!(polled.revents & POLLIN))
            continue;
        *call = {};
        if (seccomp_notify_receive(listener.number(), call) == 0)
            judge(listener.number(), *call, commands);
    }
}
