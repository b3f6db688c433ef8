#pragma once

#include "platform/Descriptor.h"

#include <csignal>
#include <string>

/// What the first process of the commands' walls hears from outside: all commands stand still between the two. Signals
/// of this kind are counted, so the commands go on only after the last of several that have halted them.
inline const int haltSignal = SIGRTMIN;
inline const int goOnSignal = SIGRTMIN + 1;

/// While it lives, no command behind walls runs whose project holds this folder or lies in it. Git looks at a path and
/// then opens it. A command that puts a link there in between would lead git to any file of the user.
class Halt
{
public:
    explicit Halt(const std::string &path);

private:
    /// A process that lets the commands go on when this is closed, also when the owner is killed.
    Descriptor m_keeper;
};
