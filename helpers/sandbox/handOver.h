#pragma once

#include "platform/Descriptor.h"

#include <cstddef>

/// The program asks the user before it runs a command, so a command must get nowhere near the program: not at its
/// memory, its files, its ports. Each has walls of its own. What the program takes for its shell is only a stand-in,
/// which hands the command over to a process behind the commands' walls and ends as the command does.
///
///     program -> stand-in  ==socket, with the command and its streams==>  keeper -> bash
///
/// A stand-in can't open a socket to the outside, as nobody there can. It makes a pair, and calls connect() with one
/// half: whoever answers these calls sends that half to the other side.

/// The addresses that the stand-in names: to hand over a command, and to learn whether the program is idle, because
/// nobody behind its walls can look at a process.
inline constexpr const char *commandsAddress = "/run/commands";
inline constexpr const char *idleAddress = "/run/idle";

/// Calls connect() with one of them.
bool askOutside(const Descriptor &socket, const char *address);

struct EndOfCommand
{
    int status = 0;
    /// In bytes.
    std::size_t printed = 0;
    /// The signal that ended the shell, if one did.
    int signal = 0;
    /// The program wanted it to end.
    bool wasStopped = false;
};

/// The stand-in: hands over the command that a shell with these words would run, and waits for its end. Where there are
/// no walls the keeper is a process of its own.
EndOfCommand handOver(char **words, bool hasWalls);
