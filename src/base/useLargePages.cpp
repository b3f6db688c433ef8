#include "base/useLargePages.h"

#include <cstdint>
#include <sys/mman.h>

void useLargePages(const void *begin, std::size_t size)
{
    constexpr std::uintptr_t large = 2 << 20;
    const std::uintptr_t start = (std::uintptr_t(begin) + large - 1) / large * large;
    const std::uintptr_t end = (std::uintptr_t(begin) + size) / large * large;
    // It is only a wish. What follows works without it.
    if (start < end)
        madvise(reinterpret_cast<void *>(start), end - start, MADV_HUGEPAGE);
}
