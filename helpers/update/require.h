#pragma once

#include <stdexcept>
#include <string>

/// Ends the update with this sentence unless the condition holds.
inline void require(bool holds, const std::string &otherwise)
{
    if (!holds)
        throw std::runtime_error(otherwise);
}
