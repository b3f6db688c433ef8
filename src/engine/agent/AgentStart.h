#pragma once

#include "engine/agent/AgentInstructions.h"

/// What a conversation with the agent begins with.
struct AgentStart
{
    AgentInstructions instructions;
    /// Where the agent finds its model and its tools, at agentAddress: the turn's relay, which runs already, and its
    /// key.
    quint16 relayPort = 0;
    QString relayKey;
    /// The same for its commands, at 127.0.0.1.
    quint16 commandPort = 0;
    QString commandKey;
};
