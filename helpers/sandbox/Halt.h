#pragma once

#include "platform/Descriptor.h"

#include <csignal>
#include <string>

/// What the first process of the commands' walls hears from outside: all commands stand still between the two. Signals
/// of this kind are counted, so the commands go on only after the last of several that have halted them.
inline const int haltSignal = SIGRTMIN;
inline const int goOnSignal = SIGRTMIN + 1;

/// While it lives, the commands behind walls that could mislead git in this folder don't run.
class Halt
{
public:
    /// What they could change meanwhile.
    enum class Reach {
        /// Those whose project holds the folder or lies in it. Git looks at a path and then opens it. A command that
        /// puts a link there in between would lead git to any file of the user.
        files,
        /// Those whose project lies around the folder or its repository. Only they can write in its `.git`.
        settings
    };

    explicit Halt(const std::string &path, Reach reach = Reach::files);

private:
    /// A process that lets the commands go on when this is closed, also when the owner is killed.
    Descriptor m_keeper;
};
