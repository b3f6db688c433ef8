#pragma once

#include <cerrno>
#include <system_error>

/// Throws with errno's message when a system call has failed. Every step that sets up the sandbox goes through here.
inline int checked(long result, const char *what)
{
    if (result < 0)
        throw std::system_error(errno, std::generic_category(), what);
    return int(result);
}
