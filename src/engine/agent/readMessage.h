#pragma once

#include "engine/agent/AgentMessage.h"

#include <simdjson.h>

#include <optional>

/// Reads one message of the Agent Client Protocol. Returns std::nullopt for one that needs no attention. The project's
/// folder is canonical.
std::optional<AgentMessage> readMessage(simdjson::dom::element message, const QString &folder);
