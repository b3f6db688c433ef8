#pragma once

#include "workspace/projects/FolderChoice.h"
#include "workspace/projects/NewProject.h"
#include "workspace/projects/ProjectList.h"
#include "workspace/projects/ProjectOpening.h"
#include "workspace/projects/ProjectSearch.h"
#include "workspace/projects/SidebarRows.h"

/// The folders that the user works in: which there are, and how one is chosen and opened.
class Projects : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ProjectList *list READ list CONSTANT)
    Q_PROPERTY(ProjectOpening *opening READ opening CONSTANT)
    Q_PROPERTY(SidebarRows *sidebar READ sidebar CONSTANT)
    Q_PROPERTY(FolderChoice *choice READ choice CONSTANT)
    Q_PROPERTY(ProjectSearch *search READ search CONSTANT)
    Q_PROPERTY(NewProject *newProject READ newProject CONSTANT)

public:
    Projects(Core &core, RightPane &pane, const SitePreview &site, CloneState &clone, Chats &chats)
        : m_core(core)
        , m_pane(pane)
        , m_site(site)
        , m_clone(clone)
        , m_chats(chats)
    {
    }

    ProjectList *list() { return &m_list; }
    ProjectOpening *opening() { return &m_opening; }
    SidebarRows *sidebar() { return &m_sidebar; }
    FolderChoice *choice() { return &m_choice; }
    ProjectSearch *search() { return &m_search; }
    NewProject *newProject() { return &m_newProject; }

private:
    Core &m_core;
    RightPane &m_pane;
    const SitePreview &m_site;
    CloneState &m_clone;
    Chats &m_chats;
    ProjectList m_list{m_core, m_chats};
    ProjectOpening m_opening{m_core, m_clone, m_chats, m_list};
    SidebarRows m_sidebar{m_core, m_chats, m_list};
    FolderChoice m_choice{m_core, m_pane, m_site, m_chats, m_opening};
    ProjectSearch m_search{m_core, m_list, m_opening};
    NewProject m_newProject{m_core, m_list, m_opening, m_choice};
};
