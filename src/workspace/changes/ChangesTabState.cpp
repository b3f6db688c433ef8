#include "workspace/changes/ChangesTabState.h"

#include "base/Cell.h"
#include "base/toVariant.h"
#include "workspace/changes/ChangeRow.h"

using namespace Qt::StringLiterals;

void ChangesTabState::componentComplete()
{
    connect(m_tab, &WebTab::refreshRequested, this, &ChangesTabState::reload);
    connect(&review(), &TabReview::baseChanged, this, &ChangesTabState::reload);
    connect(&review(), &TabReview::queryChanged, this, &ChangesTabState::filter);
    connect(&review(), &TabReview::layoutChanged, this, &ChangesTabState::treeChanged);
    connect(&review(), &TabReview::selectionChanged, this, &ChangesTabState::readSelection);
    connect(this, &LiveSummary::summaryChanged, this, &ChangesTabState::treeChanged);
    connect(this, &LiveSummary::reloaded, this, &ChangesTabState::mendSelection);
    LiveSummary::componentComplete();
}

bool ChangesTabState::showsTree() const
{
    return m_tab && (m_isNarrow ? review().compactTree() : review().treeVisible().value_or(fileCount() > 1));
}

void ChangesTabState::toggleTree()
{
    if (m_isNarrow)
        review().setCompactTree(!showsTree());
    else
        review().setTreeVisible(!showsTree());
}

QString ChangesTabState::status() const
{
    if (!failure().isEmpty())
        return u"Git failed"_s;
    return summary().knowsLines() ? QString() : fileCountText();
}

QString ChangesTabState::comparisonTitle() const
{
    if (!inWorkTree())
        return u"Project"_s;
    return summary().comparison.isEmpty() ? u"Working tree"_s : u"Branch"_s;
}

QString ChangesTabState::comparisonName() const
{
    return summary().comparison.isEmpty() ? u"HEAD"_s : FileSummary::branchName(summary().comparison);
}

QString ChangesTabState::changedPaths() const
{
    QStringList paths;
    std::ranges::transform(summary().files, std::back_inserter(paths), &Change::id);
    return paths.join(u'\n');
}

void ChangesTabState::adoptSummary()
{
    m_refNames.clear();
    std::ranges::transform(summary().refs, std::back_inserter(m_refNames), &FileSummary::branchName);
    filter();
    if (std::exchange(m_comparison, summary().comparison) != m_comparison || !isLoaded())
        m_diff.clear();
}

void ChangesTabState::filter()
{
    const QStringMatcher query(review().query(), Qt::CaseInsensitive);
    m_matches.clear();
    m_matchNames.clear();
    for (const Change &file : summary().files) {
        if (query.indexIn(file.id) >= 0) {
            m_matches.append(&file);
            m_matchNames.append(nameOnOneLine(file.id));
        }
    }
    emit matchesChanged();
    emit selectionChanged();
}

int ChangesTabState::matchIndex() const
{
    return int(m_matches.indexOf(selectedChange()));
}

void ChangesTabState::selectMatch(int index)
{
    if (const Change *file = m_matches.value(index))
        review().setSelection(file->id);
}

const Change *ChangesTabState::selectedChange() const
{
    const QList<Change> &files = summary().files;
    const auto file = files.isEmpty() ? files.end() : std::ranges::find(files, review().selection(), &Change::id);
    return file == files.end() ? nullptr : &*file;
}

QVariant ChangesTabState::selected() const
{
    const Change *file = selectedChange();
    return file ? toVariant(ChangeRow::of(*file, file->id)) : QVariant();
}

// A failure lists no files, and must not cost the user the place in the list.
void ChangesTabState::mendSelection()
{
    if (selectedChange() || !failure().isEmpty())
        readSelection();
    else if (!m_matches.isEmpty())
        selectMatch(0);
    else
        review().setSelection(summary().files.value(0).id);
}

void ChangesTabState::readSelection()
{
    if (const Change *file = selectedChange())
        m_diff.read(*file, root());
    else
        m_diff.clear();
    emit selectionChanged();
}

void ChangesTabState::openFile()
{
    if (m_diff.canOpen())
        m_tab->visit(TabPane::document, m_diff.source());
}

void ChangesTabState::openLine(int row, int number, const QString &code)
{
    if (!m_diff.canOpen())
        return;
    const PendingLine line{m_diff.source(), number, fingerprintOf(code)};
    review().setFocus(TabReview::Focus{m_diff.path(), fingerprintOf(m_diff.text()), row});
    WebTab *tab = m_tab;
    tab->visit(TabPane::document, line.file);
    tab->shownFiles().pendingLine = line;
}

int ChangesTabState::returnRow(const QString &text) const
{
    const std::optional<TabReview::Focus> focus = review().focus();
    return focus && focus->path == m_diff.path() && focus->patch == fingerprintOf(text) ? focus->row : -1;
}
