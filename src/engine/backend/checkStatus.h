#pragma once

#include "engine/models/Effort.h"

/// Throws a Problem with the sentence that explains the status, unless it is 200. The backend and the model service
/// answer alike. The effort is that of the request, if it has one.
void checkStatus(int status, bool hasRetryAfter, std::optional<Effort> effort = {});
