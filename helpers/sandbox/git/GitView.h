#pragma once

#include "repositories.h"

/// Git looks at a path and then opens it. A command of the agent that puts a link there in between would lead git to
/// any file of the user. So git works in a second view of the project's files, in which the kernel follows no link. The
/// repository itself it finds where it is.
class GitView
{
public:
    /// Of the files around this folder, in which git is to begin.
    explicit GitView(const std::string &folder);

    const std::optional<Repository> &repository() const { return m_repository; }
    /// The top folder of the files.
    const std::string &files() const { return m_files; }

    /// For the process that becomes git: sets its environment, and returns its arguments with those for the view.
    std::vector<char *> prepare(std::vector<char *> git);
    /// Returns git's arguments with those for a user namespace. Other users and groups have no number there, and git
    /// would take each of their files for changed, and read it.
    std::vector<char *> passOverOwners(std::vector<char *> git) const;

    /// Makes the view of these files. Call enterOwnMounts() first.
    static void mount(const std::string &files);

private:
    std::optional<Repository> m_repository;
    std::string m_files;
    std::string m_folder;
};

/// For us and what we start. False when this system allows nobody mounts of their own.
bool enterOwnMounts();
