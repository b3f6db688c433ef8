#include "PrivateFolder.h"

#include "platform/Descriptor.h"
#include "require.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

// With O_PATH nothing is opened yet: merely opening a device can have an effect, and opening a pipe waits.
static Descriptor openRegularFile(const std::string &path)
{
    const Descriptor found(open(path.c_str(), O_PATH | O_CLOEXEC));
    struct stat facts;
    require(fstat(found.number(), &facts) == 0 && S_ISREG(facts.st_mode), path + " is no regular file");
    const std::string sameFile = "/proc/self/fd/" + std::to_string(found.number());
    return Descriptor(open(sameFile.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
}

PrivateFolder::PrivateFolder()
{
    require(mkdtemp(m_path.data()), "no folder can be made in /var/tmp");
}

PrivateFolder::~PrivateFolder()
{
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
}

std::string PrivateFolder::copy(const std::string &source, const std::string &name, std::uint64_t mostBytes) const
{
    const Descriptor from = openRegularFile(source);
    std::ofstream to(path(name), std::ios::binary);
    std::uint64_t size = 0;
    char piece[64 * 1024];
    while (const ssize_t count = read(from.number(), piece, sizeof piece)) {
        require(count > 0, source + " can't be read");
        size += count;
        require(size <= mostBytes, source + " is too long");
        to.write(piece, count);
    }
    to.close();
    require(to.good(), source + " can't be copied");
    return path(name);
}
