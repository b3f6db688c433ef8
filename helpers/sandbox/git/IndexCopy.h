#pragma once

#include "platform/Descriptor.h"
#include "Scratch.h"

#include <memory>
#include <string>
#include <sys/stat.h>

/// The index of a repository for a git that can write nothing beside it. Git makes a new file there and moves it to the
/// index's name, so whoever may change the index may make any other file, too. In here it changes a copy, and takes the
/// lock that other gits respect.
class IndexCopy
{
public:
    /// A refresh changes nothing that matters, and can take minutes. So it takes the lock only at its end, for a
    /// moment, and is lost when another git has the lock then or has changed the index meanwhile.
    enum class Use { change, refresh };

    /// The folder is that of the repository, or a worktree's own in it.
    IndexCopy(const Descriptor &repository, Use use);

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
        Lock(const Descriptor &repository, Use use);
        ~Lock();
        Lock(const Lock &) = delete;

        Descriptor folder;
        /// Without a name until the lock is held.
        Descriptor file;
        bool isHeld;
    };

    bool isUnchanged() const;
    bool takeLock();

    Lock m_lock;
    /// By the clock of the repository's disk.
    timespec m_begin = {};
    /// The index that was copied.
    struct stat m_copied = {};
    std::string m_folder;
    std::unique_ptr<Scratch> m_scratch;
};
