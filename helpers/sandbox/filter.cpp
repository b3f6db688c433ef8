#include "filter.h"

#include "checked.h"

#include <cstdint>
#include <initializer_list>
#include <linux/filter.h>
#include <netinet/in.h>
#include <seccomp.h>
#include <stdexcept>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <vector>

// The kernel reads 32 bits of an int, the filter sees 64. Comparing all of them could be evaded with a set upper half.
static constexpr scmp_datum_t intBits = 0xffffffff;
// The other bits of a socket's type are flags such as SOCK_CLOEXEC.
static constexpr scmp_datum_t typeBits = 0xf;

namespace {
class Rules
{
public:
    Rules() : m_rules(seccomp_init(SCMP_ACT_ALLOW)) {}
    ~Rules() { seccomp_release(m_rules); }
    Rules(const Rules &) = delete;

    /// Without a condition the call is always refused. All conditions of one rule must hold.
    void refuse(int call, std::initializer_list<scmp_arg_cmp> when) { add(SCMP_ACT_ERRNO(EACCES), call, when); }
    /// As if the kernel had never heard of it, so that programs use something else.
    void hide(int call) { add(SCMP_ACT_ERRNO(ENOSYS), call, {}); }
    void ask(int call) { add(SCMP_ACT_NOTIFY, call, {}); }

    std::vector<sock_filter> compiled() const
    {
        const Descriptor file(checked(memfd_create("filter", MFD_CLOEXEC), "filter"));
        if (seccomp_export_bpf(m_rules, file.number()) != 0)
            throw std::runtime_error("the system call filter can't be compiled");
        const auto size = std::size_t(checked(lseek(file.number(), 0, SEEK_END), "filter"));
        std::vector<sock_filter> code(size / sizeof(sock_filter));
        checked(pread(file.number(), code.data(), size, 0), "filter");
        return code;
    }

private:
    void add(std::uint32_t action, int call, std::initializer_list<scmp_arg_cmp> when)
    {
        if (seccomp_rule_add_array(m_rules, action, call, when.size(), when.begin()) != 0)
            throw std::runtime_error("a rule of the system call filter is invalid");
    }

    scmp_filter_ctx m_rules;
};
}

// Only local and internet sockets, and of netlink the part that lists network cards.
static void limitFamilies(Rules &rules)
{
    for (unsigned family = 0; family < AF_NETLINK; ++family)
        if (family != AF_UNIX && family != AF_INET && family != AF_INET6)
            rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_EQ, family)});
    // Packet sockets, virtual machines, newer families, and numbers whose upper half is set.
    rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_GT, AF_NETLINK)});
    rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_EQ, AF_NETLINK), SCMP_A2(SCMP_CMP_NE, 0)});
    rules.refuse(SCMP_SYS(socketpair), {SCMP_A0(SCMP_CMP_NE, AF_UNIX)});
}

// Only sockets that must connect() before they can send. A datagram names its receiver with each call, and so does half
// a pair of datagram sockets. For a local socket SOCK_RAW means datagrams as well.
static void limitTypes(Rules &rules)
{
    for (unsigned type = 0; type <= typeBits; ++type) {
        if (type == SOCK_STREAM)
            continue;
        const scmp_arg_cmp isType = SCMP_A1(SCMP_CMP_MASKED_EQ, typeBits, type);
        for (const unsigned family : {AF_INET, AF_INET6})
            rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_EQ, family), isType});
        if (type == SOCK_SEQPACKET)
            continue;
        for (const int call : {SCMP_SYS(socket), SCMP_SYS(socketpair)})
            rules.refuse(call, {SCMP_A0(SCMP_CMP_EQ, AF_UNIX), isType});
    }
}

// Only TCP, given by its number or as the default 0. SCTP and MPTCP connect in ways of their own.
static void limitProtocols(Rules &rules)
{
    for (const unsigned family : {AF_INET, AF_INET6}) {
        for (unsigned protocol = 1; protocol < IPPROTO_TCP; ++protocol)
            rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_EQ, family), SCMP_A2(SCMP_CMP_EQ, protocol)});
        rules.refuse(SCMP_SYS(socket), {SCMP_A0(SCMP_CMP_EQ, family), SCMP_A2(SCMP_CMP_GT, IPPROTO_TCP)});
    }
}

// An address of this computer is not yet a way that stays inside it.
static void refuseDetours(Rules &rules)
{
    static constexpr std::pair<int, int> detours[] = {
        {IPPROTO_IP, 4 /* IP_OPTIONS: source routes */},
        {IPPROTO_IPV6, 57 /* IPV6_RTHDR: source routes */},
        {IPPROTO_IPV6, 55 /* IPV6_RTHDRDSTOPTS */},
        {IPPROTO_IPV6, 59 /* IPV6_DSTOPTS */},
        {IPPROTO_IPV6, 6 /* IPV6_2292PKTOPTIONS: all of these in one */},
        {SOL_SOCKET, 25 /* SO_BINDTODEVICE */},
        {SOL_SOCKET, 62 /* SO_BINDTOIFINDEX */},
    };
    for (const auto &[level, option] : detours)
        rules.refuse(SCMP_SYS(setsockopt), {SCMP_A1(SCMP_CMP_MASKED_EQ, intBits, scmp_datum_t(level)),
                                               SCMP_A2(SCMP_CMP_MASKED_EQ, intBits, scmp_datum_t(option))});
}

// TCP fast open sends to an address without connect().
static void refuseFastOpen(Rules &rules)
{
    const scmp_datum_t fastOpen = MSG_FASTOPEN;
    rules.refuse(SCMP_SYS(sendto), {SCMP_A3(SCMP_CMP_MASKED_EQ, fastOpen, fastOpen)});
    rules.refuse(SCMP_SYS(sendmsg), {SCMP_A2(SCMP_CMP_MASKED_EQ, fastOpen, fastOpen)});
    rules.refuse(SCMP_SYS(sendmmsg), {SCMP_A3(SCMP_CMP_MASKED_EQ, fastOpen, fastOpen)});
}

// Not seccomp_load(), which in Debian 12 can't pass WAIT_KILLABLE_RECV. Without that flag a signal interrupts a
// connect() that we have made already, and the call fails when it is repeated. Kernels before 5.19 refuse the flag.
static Descriptor load(std::vector<sock_filter> code)
{
    const sock_fprog program = {static_cast<unsigned short>(code.size()), code.data()};
    const auto loadWith = [&](unsigned long flags) {
        return syscall(SYS_seccomp, SECCOMP_SET_MODE_FILTER, SECCOMP_FILTER_FLAG_NEW_LISTENER | flags, &program);
    };
    checked(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0), "no new privileges");
    const long listener = loadWith(SECCOMP_FILTER_FLAG_WAIT_KILLABLE_RECV);
    return Descriptor(checked(listener >= 0 ? listener : loadWith(0), "the kernel refuses the system call filter"));
}

Descriptor enterFilter()
{
    Rules rules;
    rules.ask(SCMP_SYS(connect));
    limitFamilies(rules);
    limitTypes(rules);
    limitProtocols(rules);
    refuseDetours(rules);
    refuseFastOpen(rules);
    // Its requests never pass this filter.
    rules.hide(SCMP_SYS(io_uring_setup));
    // The user's login session has a keyring in the kernel, and it is inherited.
    for (const int call : {SCMP_SYS(keyctl), SCMP_SYS(add_key), SCMP_SYS(request_key)})
        rules.hide(call);
    return load(rules.compiled());
}
