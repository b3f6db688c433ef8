#pragma once

#include "engine/models/Effort.h"

inline const QString busyProvider = QStringLiteral("DeepSeek is busy. Try again shortly.");

/// Throws a Problem with the sentence that explains the status, unless it is 200. The backend and the model service
/// answer alike. The effort is that of the request, if it has one.
void checkStatus(int status, bool hasRetryAfter, std::optional<Effort> effort = {});

/// How the stored sentence of a failed turn reads now: the service may be busy no longer, and earlier versions stored
/// a bare status.
QString rewordedFailure(const QString &sentence, bool isLatest, bool isPaused);
