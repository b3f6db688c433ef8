#pragma once

#include "engine/models/ChatModel.h"

#include <QByteArray>

/// What a chat asks its model, in the form that the model service takes.
struct ModelQuestion
{
    /// A request with so much spare capacity is changed in its own buffer, instead of being copied.
    static constexpr qsizetype mostAdded = 200;

    /// A whole JSON object.
    QByteArray body;
    /// Names a high effort to the service, else empty.
    QByteArray tier;
    /// Whoever asks expects the answer as a stream of events.
    bool wantsEvents = false;
    bool offersTools = false;
};

/// Turns the request of an agent or a side chat into one to the given model, with the given effort. All else in it
/// stays as it is. Throws a Problem when the request is for another model.
ModelQuestion modelQuestion(QByteArray request, Effort effort, ChatModel model);
