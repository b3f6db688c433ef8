#include "workspace/files/FolderListing.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/files/ProjectFileSearch.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/WebTab.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static QList<FolderRow> rowsOfFolder(const QString &root, const QString &folder)
{
    QList<ProjectEntry> entries = ProjectFileSearch(root).entries(folder, false);
    std::ranges::stable_sort(entries, &ProjectFileSearch::comesBefore);
    QList<FolderRow> rows;
    for (const ProjectEntry &entry : entries)
        rows.append({entry.path, ProjectItem::nameOf(entry.path), entry.isFolder});
    return rows;
}

static QString pathLeftIn(const WebTab &tab)
{
    const QList<TabPane> &ahead = tab.history().forwardStack;
    return ahead.isEmpty() ? QString() : ahead.last().path;
}

FolderListing::FolderListing(Core &core, RightPane &pane, WebTab &tab, QObject *parent)
    : ProjectItem(core, pane, tab, parent)
    , m_returningTo(pathLeftIn(tab))
    , m_work(core.window)
{
    FolderListing::reload();
}

int FolderListing::returningRow() const
{
    const QList<FolderRow> &rows = m_rows.records();
    const auto row = std::ranges::find(rows, m_returningTo, &FolderRow::id);
    return row == rows.end() ? -1 : int(row - rows.begin());
}

void FolderListing::reload()
{
    m_work.restart(u"list"_s, list());
}

Task<> FolderListing::list()
{
    // Changes come in bursts.
    if (m_isListed)
        co_await delay(150ms);
    m_rows.rearrange(co_await inBackground(rowsOfFolder, root(), path()));
    if (!std::exchange(m_isListed, true))
        emit firstListed();
}
