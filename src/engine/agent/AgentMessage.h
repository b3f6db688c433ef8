#pragma once

#include "engine/agent/Approval.h"
#include "engine/agent/ToolInput.h"

#include <QStringList>

#include <variant>

/// The answer to one of our own requests.
struct AgentAnswer
{
    qint64 request = -1;
    /// Only the answer to a new conversation names one, and the model that will speak in it.
    QString session = {};
    QStringList models = {};
    /// What went wrong, if anything did.
    QString problem = {};
};

/// A piece of the reply.
struct AgentText
{
    QString piece;
    /// The message that it belongs to. The agent begins another one with each question to its model.
    QString message = {};
};

/// A tool call begins, goes on or ends. What the agent did not mention is empty.
struct ToolUpdate
{
    enum class State { running, completed, failed };

    QString callID;
    /// The call begins.
    bool isFirst = false;
    QString title;
    ToolInput input;
    State state = State::running;
    /// What the model reads of a failure, if it isn't a command's output.
    QString problem;
    bool isCommand = false;
    /// Where a command runs.
    QString commandFolder;
};

/// The agent waits for permission to do something.
struct PermissionRequest
{
    QString session;
    /// Its `allow` is empty when the agent offers no way to allow this just once.
    Approval approval;
};

/// The agent says that it writes a file. It does so a moment later, whatever it is answered.
struct WriteRequest
{
    qint64 id = -1;
    QString session = {};
    QString path = {};
    QString content = {};
};

/// A request that we know nothing about.
struct UnknownRequest
{
    qint64 id = -1;
};

/// Anything else that shows the agent at work.
struct SignOfLife
{
};

using AgentMessage =
    std::variant<AgentAnswer, AgentText, ToolUpdate, PermissionRequest, WriteRequest, UnknownRequest, SignOfLife>;
