#pragma once

#include "platform/Descriptor.h"

#include <string>
#include <sys/types.h>
#include <vector>

/// Git runs filters where it works itself. In the view without links many would fail, because they need links such as
/// `.venv/bin/python`. So they run in the project's own folder.

/// For git behind walls, which also hold its filters.
void letFiltersFollowLinks(const std::string &project);

/// For git without walls. To mount that view, an ordinary user needs a namespace of users, in which ssh doesn't trust
/// the system's settings. So the filters run outside of it, and ssh itself, by which git fetches what a partial clone
/// lacks.
class FiltersOutside
{
public:
    explicit FiltersOutside(std::string project);

    /// For the process that becomes git.
    void offerToGit() const;
    /// Is readable when git wants one.
    const Descriptor &wanted() const { return m_ours; }
    void startWanted();

private:
    std::string m_project;
    Descriptor m_ours, m_gits;
    std::vector<pid_t> m_keepers;
};
