#pragma once

#include <QString>

/// What the model says in a reply that came as a stream of events.
QString replyText(const QByteArray &events);

inline const QString cutOffReply = QStringLiteral("The model ran out of room before this was finished.");

/// Whether such a reply ends where the model had no room for more.
bool isCutOff(const QByteArray &events);
