#pragma once

#include <csignal>
#include <string>
#include <sys/types.h>
#include <vector>

/// What the first process of the commands' walls hears from outside: all commands stand still between the two.
inline constexpr int haltSignal = SIGUSR1;
inline constexpr int goOnSignal = SIGUSR2;

/// While it lives, no command behind walls runs whose project holds this folder or lies in it. Git looks at a path and
/// then opens it. A command that puts a link there in between would lead git to any file of the user.
class Halt
{
public:
    explicit Halt(const std::string &path);
    ~Halt();
    Halt(const Halt &) = delete;

private:
    /// The first process of each sandbox.
    std::vector<pid_t> m_halted;
};
