#pragma once

#include "platform/Descriptor.h"

#include <filesystem>
#include <forward_list>
#include <optional>
#include <string>
#include <sys/stat.h>
#include <vector>

/// A repository's settings name commands, and the application runs git in the project outside the sandbox. So the
/// program inside must not get hold of one: neither change the project's own nor plant another where git looks for one.

/// Runs git with nothing of our environment and none of the settings that name commands, and gives what it prints.
std::string git(std::vector<std::string> arguments);

/// The same with our environment, so with all settings of the user. For questions that need no program.
std::string gitOfUser(std::vector<std::string> arguments);

/// A repository as git finds it for the user.
struct Repository
{
    /// The top folder of its files.
    std::string files;
    /// In a worktree `own` is its part of the repository, else both are the same.
    std::string shared, own;
};

/// Nothing when there is none around the folder, or when the user doesn't trust its owner.
std::optional<Repository> findRepository(const std::string &folder);

/// A folder that is there only because nothing else can be covered. The last sandbox of the project removes it, unless
/// it is in use by then.
class Placeholder
{
public:
    /// Tells the folder of a submodule that we have made from one that git has: the sticky bit.
    static constexpr mode_t mark = S_ISVTX;

    /// Without the mark in its mode any empty folder is taken for ours. Git takes an empty `.git` for none.
    explicit Placeholder(const std::string &path, mode_t mode = 0755);
    ~Placeholder();
    Placeholder(const Placeholder &) = delete;

private:
    /// With a shared lock. Closed when the folder is not ours.
    Descriptor m_folder;
};

/// Where a `.git` leads when it is a file that names a folder, else the path itself. Links are not followed.
std::filesystem::path namedRepository(const std::filesystem::path &entry);
/// Where it has its settings: for a worktree's part in the repository, else the same.
std::filesystem::path sharedRepository(const std::filesystem::path &repository);

/// For a `.git` that only points to the repository, as in a worktree or a submodule: the folders that hold it.
std::vector<std::string> repositoryElsewhere(const std::string &project);

/// The folders of submodules that have not been fetched, relative to the project.
std::vector<std::string> missingSubmodules(const std::string &project);
/// Makes those that the user has deleted. The innermost is the first to go.
std::forward_list<Placeholder> makeFolders(const std::string &project, const std::vector<std::string> &paths);
