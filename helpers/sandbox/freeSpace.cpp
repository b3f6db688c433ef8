#include "freeSpace.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <sys/statvfs.h>

std::uint64_t freeSpace()
{
    std::uint64_t least = std::numeric_limits<std::uint64_t>::max();
    for (const char *folder : {".", static_cast<const char *>(getenv("HOME"))}) {
        struct statvfs disk;
        if (folder && statvfs(folder, &disk) == 0)
            least = std::min<std::uint64_t>(least, disk.f_bavail * disk.f_frsize);
    }
    return least;
}
