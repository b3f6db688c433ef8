#pragma once

#include <chrono>
#include <cstdint>
#include <vector>

/// One channel, at the rate that the model has learnt from.
using Sound = std::vector<std::int16_t>;

inline constexpr int sampleRate = 16'000;
/// A length of sound. Its count is the number of samples.
using SoundTime = std::chrono::duration<std::int64_t, std::ratio<1, sampleRate>>;
