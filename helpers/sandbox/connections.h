#pragma once

#include "platform/Descriptor.h"

/// Answers each connect() from inside the sandbox, for as long as somebody there can make one. Only this computer's own
/// addresses can be reached, on all ports and in both directions, so the user's servers and the agent's see each other.
void serveConnections(const Descriptor &listener);
