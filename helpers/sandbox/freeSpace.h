#pragma once

#include <cstdint>

/// Of the disk where commands write, or the smaller one if their folders lie on two: the working folder and HOME.
std::uint64_t freeSpace();

/// The user's programs shall have so much left.
inline constexpr std::uint64_t lowSpace = 1'000'000'000;
