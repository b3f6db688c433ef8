#pragma once

#include "platform/Http.h"

/// Gives the status 0 when there is no answer: for a sponsored line that is one more way of getting nothing.
Task<HttpReply> replyOrNone(Http &http, HttpRequest request);
