/*
 * Sends the request and turns a thrown Problem into a default HttpReply.
 */
#include "engine/sponsor/replyOrNone.h"

Task<HttpReply> replyOrNone(Http &http, HttpRequest request)
{
    try {
        co_return co_await http.send(std::move(request));
    } catch (const Problem &) {
        co_return HttpReply();
    }
}
