#pragma once

#include <cerrno>
#include <system_error>

/// Throws with the system's reason when a call has failed. Every step that a wall is made of goes through here.
inline int checked(long result, const char *what)
{
    if (result < 0)
        throw std::system_error(errno, std::generic_category(), what);
    return int(result);
}
