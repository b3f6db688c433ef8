#pragma once

#include <QString>

/// What the model says in a reply that came as a stream of events.
QString replyText(const QByteArray &events);
