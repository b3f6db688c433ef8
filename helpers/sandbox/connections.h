#pragma once

#include "platform/Descriptor.h"

/// Answers each connect() from behind the walls, for as long as somebody there can make one. Only this computer's own
/// addresses can be reached, on all ports and in both directions, so the user's servers and the agent's see each other.
///
/// A program that asks before it runs a command has two things more: the addresses of agentAddress.h, where servers
/// listen that are for it alone, and `commands`, the socket to the other side of handOver.h. Without that one nobody
/// gets to either.
void serveConnections(const Descriptor &listener, const Descriptor &commands);
