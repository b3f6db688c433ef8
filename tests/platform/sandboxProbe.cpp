// Runs inside the sandbox and tries one thing that a program may or may not do there. Ends with 0 when it worked, and
// with the system's error number when it was refused.
#include <arpa/inet.h>
#include <cerrno>
#include <csignal>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <net/if.h>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

// Has to wrap the call directly, since a later call may overwrite errno. A count such as the 5
// bytes of a write is success and becomes 0.
static int errorOf(long result)
{
    return result < 0 ? errno : 0;
}

// Past the C library, which would cut off the upper half of a number.
static int openSocket(std::int64_t family, std::int64_t type, std::int64_t protocol = 0)
{
    return int(syscall(SYS_socket, family, type, protocol));
}

// From a socket that is bound to an address first, which changes what "any address" means.
static int connectFrom(const std::string &own, const std::string &address, int port)
{
    // One structure serves twice: first with the own address and port 0, which lets the system
    // choose a port, then with the destination.
    sockaddr_in four = {};
    four.sin_family = AF_INET;
    inet_pton(AF_INET, own.c_str(), &four.sin_addr);
    const int socket = openSocket(AF_INET, SOCK_STREAM);
    if (bind(socket, reinterpret_cast<sockaddr *>(&four), sizeof four) != 0)
        return errno;
    four.sin_port = htons(std::uint16_t(port));
    inet_pton(AF_INET, address.c_str(), &four.sin_addr);
    return errorOf(connect(socket, reinterpret_cast<sockaddr *>(&four), sizeof four));
}

static int connectTo(const std::string &address, int port)
{
    sockaddr_in6 six = {};
    six.sin6_family = AF_INET6;
    six.sin6_port = htons(std::uint16_t(port));
    if (inet_pton(AF_INET6, address.c_str(), &six.sin6_addr) == 1)
        return errorOf(connect(openSocket(AF_INET6, SOCK_STREAM), reinterpret_cast<sockaddr *>(&six), sizeof six));
    sockaddr_in four = {};
    four.sin_family = AF_INET;
    four.sin_port = htons(std::uint16_t(port));
    inet_pton(AF_INET, address.c_str(), &four.sin_addr);
    return errorOf(connect(openSocket(AF_INET, SOCK_STREAM), reinterpret_cast<sockaddr *>(&four), sizeof four));
}

// A name that begins with "@" is an abstract one, which no folder holds.
static int connectToLocal(const std::string &name)
{
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    // Copying one byte less than the field holds keeps its last byte zero.
    std::strncpy(address.sun_path, name.c_str(), sizeof address.sun_path - 1);
    if (name[0] == '@')
        address.sun_path[0] = 0;
    // The length decides where an abstract name ends, so padding must not count. For "@bus" it is
    // 2 + 4 = 6: the family, the zero byte and "bus".
    const auto length = socklen_t(offsetof(sockaddr_un, sun_path) + name.size());
    return errorOf(connect(openSocket(AF_UNIX, SOCK_STREAM), reinterpret_cast<sockaddr *>(&address), length));
}

static int sendWithoutConnecting(int port)
{
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(std::uint16_t(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // MSG_FASTOPEN lets sendto open the TCP connection itself, with no call of connect.
    // MSG_NOSIGNAL turns a broken connection into an error number, where SIGPIPE would end the
    // process.
    return errorOf(sendto(openSocket(AF_INET, SOCK_STREAM), "x", 1, MSG_FASTOPEN | MSG_NOSIGNAL,
        reinterpret_cast<sockaddr *>(&address), sizeof address));
}

// The port that the system has chosen, or -1.
static int listenOnLoopback(int listener)
{
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // Port 0 in the address makes the system choose one. The long queue matters to
    // connectAmidSignals, whose 200 connections nobody accepts.
    if (bind(listener, reinterpret_cast<sockaddr *>(&address), size) != 0 || listen(listener, 999) != 0)
        return -1;
    getsockname(listener, reinterpret_cast<sockaddr *>(&address), &size);
    return ntohs(address.sin_port);
}

// As a program with a profiler or a garbage collector does.
static int connectAmidSignals()
{
    const int port = listenOnLoopback(openSocket(AF_INET, SOCK_STREAM));
    // The empty handler is needed because an unhandled SIGALRM ends the process.
    std::signal(SIGALRM, [](int) {});
    // Both times are in microseconds: the first signal comes after one millisecond, and then one
    // follows each millisecond.
    const itimerval often = {{0, 1000}, {0, 1000}};
    setitimer(ITIMER_REAL, &often, nullptr);
    // Many connections make it likely that a signal arrives during one of them. The first error
    // ends the run.
    for (int i = 0; i < 200; ++i) {
        if (const int error = connectTo("127.0.0.1", port))
            return error;
    }
    return 0;
}

// Says its port, and greets the first who comes.
static int serve()
{
    const int listener = openSocket(AF_INET, SOCK_STREAM);
    std::printf("port %d\n", listenOnLoopback(listener));
    // Output to a pipe is buffered, so without this the reader would wait for the port while
    // accept waits for the reader.
    std::fflush(stdout);
    return errorOf(write(accept(listener, nullptr, nullptr), "hello", 5));
}

// Takes level and option in 64 bits and makes the system call directly, for the same reason as
// openSocket.
static int setOption(std::int64_t family, std::int64_t level, std::int64_t option, const char *value, int size)
{
    return errorOf(syscall(SYS_setsockopt, openSocket(family, SOCK_STREAM), level, option, value, size));
}

// The first word names the attempt and the following ones are its operands. Linux error numbers
// stay below 256, so the exit code carries them whole.
int main(int, char **words)
{
    const std::string what = words[1];
    if (what == "connect")
        return connectTo(words[2], std::atoi(words[3]));
    if (what == "from")
        return connectFrom(words[2], words[3], std::atoi(words[4]));
    if (what == "local")
        return connectToLocal(words[2]);
    if (what == "signals")
        return connectAmidSignals();
    if (what == "serve")
        return serve();
    if (what == "fastopen")
        return sendWithoutConnecting(std::atoi(words[2]));
    // The size 3 includes the zero that ends "lo".
    if (what == "card")
        return setOption(AF_INET, SOL_SOCKET, SO_BINDTODEVICE, "lo", 3);
    if (what == "route")
        return setOption(AF_INET, IPPROTO_IP, IP_OPTIONS, "\x83\x03\x04", 3);
    // The kernel reads the level as a 32-bit number, so this is the same request as "route". A
    // rule that compares all 64 bits sees 4294967296 instead of 0.
    if (what == "route in disguise")
        return setOption(AF_INET, std::int64_t(1) << 32 | IPPROTO_IP, IP_OPTIONS, "\x83\x03\x04", 3);
    // Without a parameter block no ring can come about: a call that gets through ends with EFAULT,
    // not with 0.
    if (what == "ring")
        return errorOf(syscall(SYS_io_uring_setup, 8, nullptr));
    // The last 0 asks not to create the keyring if there is none.
    if (what == "keyring")
        return errorOf(syscall(SYS_keyctl, 0 /* KEYCTL_GET_KEYRING_ID */, -3 /* the session's */, 0));
    int pair[2];
    // The two kinds are tried apart because a datagram socket from a pair can still send to other
    // local sockets, while a stream socket stays tied to its partner.
    if (what == "pair of datagram sockets")
        return errorOf(socketpair(AF_UNIX, SOCK_DGRAM, 0, pair));
    if (what == "pair of stream sockets")
        return errorOf(socketpair(AF_UNIX, SOCK_STREAM, 0, pair));

    struct Socket
    {
        std::int64_t family, type, protocol;
    };
    // Sets bit 32, which the kernel drops. With AF_INET, which is 2, the number becomes 4294967298
    // but still opens an IPv4 socket.
    const std::int64_t upperHalf = std::int64_t(1) << 32;
    const std::map<std::string, Socket> sockets = {
        {"UDP", {AF_INET, SOCK_DGRAM, 0}},
        {"UDP in disguise", {upperHalf | AF_INET, SOCK_DGRAM, 0}},
        {"UDP with flags", {AF_INET6, upperHalf | SOCK_DGRAM | SOCK_CLOEXEC, 0}},
        {"raw", {AF_INET, SOCK_RAW, IPPROTO_ICMP}},
        {"SCTP", {AF_INET, SOCK_STREAM, IPPROTO_SCTP}},
        {"MPTCP", {AF_INET, SOCK_STREAM, 262}},
        {"packet", {AF_PACKET, SOCK_RAW, 0}},
        {"virtual machine", {AF_VSOCK, SOCK_STREAM, 0}},
        {"local datagram", {AF_UNIX, SOCK_DGRAM, 0}},
        {"local raw", {AF_UNIX, SOCK_RAW, 0}},
        {"netlink for cards", {AF_NETLINK, SOCK_RAW, 0}},
        {"netlink for the firewall", {AF_NETLINK, SOCK_RAW, 12}},
    };
    // An unknown word throws and aborts the program, so a misspelt attempt cannot pass for one
    // that worked.
    const Socket &socket = sockets.at(what);
    return errorOf(openSocket(socket.family, socket.type, socket.protocol));
}
