#include "workspace/changes/Changes.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

#include <set>

Changes::Changes(Core &core, RightPane &pane) : m_core(core), m_pane(pane)
{
    connect(&core.project, &CurrentProject::filesChanged, this, &Changes::outdated);
    connect(&pane, &RightPane::rootChanged, this, &Changes::outdated);
}

QString Changes::root() const
{
    return m_pane.root();
}

QStringList Changes::reviewFiles() const
{
    QStringList files;
    for (const WebTab *tab : m_pane.tabs().all()) {
        if (const TabSite *site = tab->page()->site())
            files += site->previewFiles();
    }
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        return files;
    std::set<QString> saved;
    for (const Line &line : chat->lines) {
        if (!line.previousProject)
            saved.insert(line.savedFiles.begin(), line.savedFiles.end());
    }
    for (const QString &path : saved)
        files.append(root() + u'/' + path);
    return files;
}

QList<SavedEdit> Changes::savedEdits() const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    return chat ? chat->savedEdits : QList<SavedEdit>();
}

void Changes::refresh()
{
    m_core.project.touchFiles();
}

bool Changes::resolveProject()
{
    return m_core.guard.resolveSavedProject();
}
