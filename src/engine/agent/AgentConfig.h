#pragma once

#include "engine/agent/Access.h"

#include <QString>

/// The agent's whole configuration: it knows one model and one server of tools, both at the relay, and its rules say
/// what it does by itself, what it asks for and what it never does.
namespace AgentConfig {
/// The model as the agent calls it, whichever the relay asks in the end.
extern const QString model;

/// What the model reads, after the name of what it wanted to change, when that needs a question and the user wants
/// none.
extern const QString unasked;

/// Compact JSON. It holds the relay's key, so it is passed on in the environment and never as an argument. The agent
/// may look and work in its own places without a question, as in the project.
QByteArray document(quint16 relayPort, const QString &relayKey, Access access, const QStringList &ownPlaces,
    const QString &instructions);
}
