#pragma once

#include "platform/Descriptor.h"
#include "Scratch.h"

#include <ctime>
#include <memory>
#include <string>

/// The index of a repository for a git that can write nothing beside it. Git makes a new file there and moves it to the
/// index's name, so whoever may change the index may make any other file, too. In here it changes a copy, and takes the
/// lock that other gits respect.
class IndexCopy
{
public:
    /// The folder is that of the repository, or a worktree's own in it.
    explicit IndexCopy(const Descriptor &repository);

    /// False when the index is in use or can't be written. Git itself finds the words for it.
    bool isReady() const { return m_scratch != nullptr; }
    /// Where the copy lies, as "index".
    const std::string &folder() const { return m_folder; }
    /// Puts the copy in the place of the index, if git has changed it.
    void bringBack();

private:
    /// Git's own "index.lock", which is gone with it.
    struct Lock
    {
        explicit Lock(const Descriptor &repository);
        ~Lock();
        Lock(const Lock &) = delete;

        Descriptor folder;
        Descriptor file;
    };

    Lock m_lock;
    /// By the clock of the repository's disk.
    timespec m_begin = {};
    timespec m_copied = {};
    std::string m_folder;
    std::unique_ptr<Scratch> m_scratch;
};
