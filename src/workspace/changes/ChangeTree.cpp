#include "workspace/changes/ChangeTree.h"

#include "base/Cell.h"
#include "engine/changes/ReviewTree.h"

void ChangeTree::componentComplete()
{
    TabReview *review = &m_changes->review();
    connect(m_changes, &ChangesTabState::matchesChanged, this, &ChangeTree::makeRows);
    connect(review, &TabReview::collapsedChanged, this, &ChangeTree::makeRows);
    connect(review, &TabReview::selectionChanged, this, &ChangeTree::unfoldSelection);
    connect(review, &TabReview::queryChanged, this, [review] {
        if (!review->query().isEmpty())
            review->setCollapsed({});
    });
    makeRows();
}

void ChangeTree::makeRows()
{
    const QSet<QString> collapsed = m_changes->review().collapsed();
    QList<ChangeRow> rows;
    for (const auto &[path, name, level, file] : ReviewTree::rows(m_changes->matches(), collapsed)) {
        rows.append(file ? ChangeRow::of(*file, name, level)
                         : ChangeRow{path, nameOnOneLine(name), level, true, collapsed.contains(path)});
    }
    m_rows.overwrite(rows);
    m_isCollapsed = collapsed.contains(QString());
    emit rowsChanged();
}

int ChangeTree::selectedRow() const
{
    const QList<ChangeRow> &rows = m_rows.records();
    const QString selection = m_changes->review().selection();
    const auto row =
        std::ranges::find_if(rows, [&](const ChangeRow &row) { return !row.isFolder && row.path == selection; });
    return row == rows.end() ? -1 : int(row - rows.begin());
}

void ChangeTree::toggle(const QString &folder)
{
    QSet<QString> collapsed = m_changes->review().collapsed();
    if (!collapsed.remove(folder))
        collapsed.insert(folder);
    m_changes->review().setCollapsed(collapsed);
}

void ChangeTree::choose(const QString &path)
{
    m_changes->review().setSelection(path);
    if (m_changes->isNarrow())
        m_changes->review().setCompactTree(false);
}

void ChangeTree::chooseFirst()
{
    if (const Change *first = m_changes->matches().value(0))
        choose(first->id);
}

void ChangeTree::unfoldSelection()
{
    TabReview &review = m_changes->review();
    QSet<QString> collapsed = review.collapsed();
    collapsed.removeIf(
        [&](const QString &folder) { return folder.isEmpty() || review.selection().startsWith(folder + u'/'); });
    review.setCollapsed(collapsed);
    emit selectionMoved();
}
