#pragma once

#include "platform/Owned.h"

#include <xcb/xcb.h>
// A field in this header is named like the keyword.
#define explicit isExplicit
#include <xcb/xkb.h>
#undef explicit

#include <cstdlib>

/// Makes a request and waits for its reply, which is null after an error:
/// `XCB_ASK(xcb_get_geometry, connection, window)`.
#define XCB_ASK(request, connection, ...)                                                                              \
    xcbReply(request##_reply, connection, request(connection __VA_OPT__(, ) __VA_ARGS__))

template <class Reply, class Cookie>
Owned<Reply, std::free> xcbReply(
    Reply *(*wait)(xcb_connection_t *, Cookie, xcb_generic_error_t **), xcb_connection_t *connection, Cookie cookie)
{
    xcb_generic_error_t *error = nullptr;
    Owned<Reply, std::free> reply(wait(connection, cookie, &error));
    std::free(error);
    return reply;
}
