#pragma once

#include <cstdint>
#include <string>

/// A new folder that only root can enter, and that is removed with this object. What is checked in it stays as it is.
class PrivateFolder
{
public:
    PrivateFolder();
    ~PrivateFolder();
    PrivateFolder(const PrivateFolder &) = delete;

    std::string path(const std::string &name) const { return m_path + '/' + name; }
    /// Copies a regular file of the caller here, and returns the path of the copy. Refuses a longer file.
    std::string copy(const std::string &source, const std::string &name, std::uint64_t mostBytes) const;

private:
    std::string m_path = "/var/tmp/brindlark-update-XXXXXX";
};
