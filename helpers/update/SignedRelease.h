#pragma once

#include <cstdint>
#include <string>

/// What the publisher has signed about a package.
struct SignedRelease
{
    std::string package;
    std::string version;
    std::uint64_t size;
    /// In hexadecimal.
    std::string sha256;

    /// Throws unless the feed is signed with the key in the settings.
    static SignedRelease read(const std::string &feedPath, const std::string &settingsPath);

    /// True when the file has this size and this SHA-256.
    bool describes(const std::string &path) const;
};
