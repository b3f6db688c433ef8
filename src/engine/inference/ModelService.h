#pragma once

#include "base/Task.h"

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <optional>

/// A question to the model.
struct ModelRequest
{
    /// The account's.
    QString token = {};
    QUuid chat = {};
    /// Sent by a scheduled automation, without the user.
    bool scheduled = false;
    /// The name of a high effort, which the service handles apart; else empty.
    QByteArray tier = {};
    /// A chat-completions request. Whoever makes it has checked that it is one whole JSON object.
    QByteArray body = {};
};

/// What the service has answered, whatever the status. Hand it to checkStatus() for the sentence.
struct ModelReply
{
    int status = 0;
    std::optional<QString> retryAfter = {};
    /// What the service has signed, with its texts opened.
    QByteArray body = {};
};

/// Answers questions with replies that are proven to come from the model.
///
///     const ModelReply reply = co_await m_models.send(std::move(request));
///
/// It throws a Problem with the sentence for the user when there is no reply or its proof fails; of that reply nothing
/// is handed on. Dropping the task ends the exchange at once. Any number of them may run side by side, and none holds
/// up the window, whatever its size.
class ModelService
{
public:
    virtual ~ModelService() = default;

    virtual Task<ModelReply> send(ModelRequest request) = 0;
};
