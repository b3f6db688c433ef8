#pragma once

#include "platform/Descriptor.h"

#include <filesystem>
#include <optional>
#include <string>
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

/// For a project without a repository: an empty `.git`, which git takes for none, so that it can be covered. The last
/// sandbox of the project removes it.
class GitPlaceholder
{
public:
    explicit GitPlaceholder(const std::string &project);
    ~GitPlaceholder();
    GitPlaceholder(const GitPlaceholder &) = delete;

private:
    /// The empty folder with a shared lock, or nothing when the project has a repository.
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
