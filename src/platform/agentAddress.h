#pragma once

/// The address of this computer at which servers listen that only a coding agent and the application may reach. The
/// commands of a sandboxed agent can connect to every other one.
inline constexpr const char *agentAddress = "127.0.0.2";

/// So are all addresses from 127.128.0.0 on. The agent's own server listens at one of them that nobody can guess:
/// whoever knew it could take its port before the agent does.
inline constexpr unsigned char firstOfAgents = 128;
