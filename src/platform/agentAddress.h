#pragma once

/// The address of this computer at which servers listen that only a coding agent and the application may reach. The
/// commands of a sandboxed agent can connect to every other one.
inline constexpr const char *agentAddress = "127.0.0.2";
