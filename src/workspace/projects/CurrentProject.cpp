#include "workspace/projects/CurrentProject.h"

#include "workspace/approvals/Approvals.h"
#include "workspace/library/LibraryState.h"

CurrentProject::CurrentProject(LibraryState &library, Approvals &approvals) : m_library(library), m_approvals(approvals)
{
    library.addWhenSaving([this](Library &copy) { copy.selectedProject = folder(); });
}

DraftID CurrentProject::context() const
{
    return {m_library.content().current, folder()};
}
