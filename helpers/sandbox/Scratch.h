#pragma once

#include "platform/Descriptor.h"

#include <string>

/// The scratch folder while a program uses it. The shared lock keeps others from tidying it away.
class Scratch
{
public:
    Scratch(const std::string &path, bool isOurs);
    /// Removes it with all that is in it, if it is ours and nothing is mounted there.
    ~Scratch();
    Scratch(const Scratch &) = delete;

private:
    std::string m_path;
    bool m_isOurs;
    Descriptor m_folder;
};

/// What the names of scratch folders begin with. Nothing else is ever removed.
inline constexpr const char *scratchName = "morvik-";
