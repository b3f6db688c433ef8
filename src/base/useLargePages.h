#pragma once

#include <cstddef>

/// Asks the kernel for huge pages. Called between allocating megabytes and filling them, it makes the
/// filling several times as fast. A smaller piece is left alone.
void useLargePages(const void *begin, std::size_t size);
