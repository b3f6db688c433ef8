#pragma once

#include "platform/Descriptor.h"

#include <cstddef>
#include <span>
#include <string>
#include <vector>

/// Messages between two processes that carry open files, through a local socket that keeps them apart.

/// The kernel takes no longer argument, and no longer path.
inline constexpr std::size_t longestMessage = 150'000;

/// With at most three descriptors. False when the other side has gone or takes nothing at the moment.
bool sendWith(int socket, std::string text, std::span<const int> descriptors);

/// The text is empty when the other side has gone.
std::vector<Descriptor> receiveWith(int socket, std::string &text);
