#include "workspace/git/GitReview.h"

#include "base/Cell.h"

using namespace Qt::StringLiterals;

// The heading and the files; nothing when there are no files.
static QList<GitChangeRow> sectionOf(const QList<GitFile> &files, bool staged)
{
    QList<GitChangeRow> rows;
    bool hasConflict = false, hasPlainFile = false;
    for (const GitFile &file : files) {
        const bool belongs = staged ? file.staged && !file.conflict : file.unstaged || file.conflict;
        if (!belongs)
            continue;
        const bool hasMarkers = staged && file.hasMarkers;
        rows.append({.title = nameOnOneLine(file.path),
            .path = file.pathBytes,
            .staged = staged,
            .conflict = file.conflict || hasMarkers,
            .note = hasMarkers            ? u"Still has conflict markers"_s
                    : file.isRepository() ? u"A repository of its own"_s
                                          : QString(),
            .canMove = !file.isRepository()});
        hasConflict |= file.conflict;
        hasPlainFile |= !file.isRepository();
    }
    if (rows.isEmpty())
        return rows;
    const QString title = (staged ? u"Staged · %1"_s : u"Changes · %1"_s).arg(rows.size());
    // Each conflict is marked as resolved by its own button.
    rows.prepend(
        {.title = title, .path = {}, .isHeading = true, .staged = staged, .canMove = hasPlainFile && !hasConflict});
    return rows;
}

void GitReview::show(const GitSnapshot &snapshot)
{
    if (!snapshot.initialized) {
        m_history = false;
        m_wrap = true;
        m_selected = {};
        m_commit.clear();
    }
    m_changes.overwrite(sectionOf(snapshot.files, true) + sectionOf(snapshot.files, false));
    QList<GitHistoryRow> commits;
    for (const GitCommit &commit : snapshot.history)
        commits.append({commit.id, commit.subject});
    m_commits.show(commits);
    follow();
}

void GitReview::setBusy(bool isBusy)
{
    if (std::exchange(m_isBusy, isBusy) != isBusy)
        follow();
}

void GitReview::showHistory(bool isShown)
{
    m_history = isShown;
    follow();
}

void GitReview::select(int row)
{
    if (m_history)
        m_commit = m_commits.records().value(row).revision;
    else
        m_selected = m_changes.records().value(row);
    follow();
}

void GitReview::step(int row, int by)
{
    row += by;
    while (!m_history && m_changes.records().value(row).isHeading)
        row += by;
    if (row >= 0 && row < (m_history ? m_commits.records().size() : m_changes.records().size()))
        select(row);
}

void GitReview::move(int row)
{
    const GitChangeRow pressed = m_changes.records().value(row);
    if (m_isBusy || !pressed.canMove)
        return;
    QByteArrayList paths;
    if (pressed.isHeading) {
        for (const GitChangeRow &file : m_changes.records()) {
            if (!file.isHeading && file.staged == pressed.staged && !GitFile{.pathBytes = file.path}.isRepository())
                paths.append(file.path);
        }
    } else {
        m_selected = pressed;
        paths.append(pressed.path);
    }
    if (pressed.staged)
        emit unstageRequested(paths);
    else
        emit stageRequested(paths);
    follow();
}

// The chosen file in its section, else in the other one, else the first file.
int GitReview::selectedChange() const
{
    const QList<GitChangeRow> &rows = m_changes.records();
    int found = rows.isEmpty() ? -1 : 1;
    for (int row = 0; row < rows.size(); ++row) {
        if (rows[row].isHeading || rows[row].path != m_selected.path)
            continue;
        found = row;
        if (rows[row].staged == m_selected.staged)
            break;
    }
    return found;
}

int GitReview::selectedCommit() const
{
    const QList<GitHistoryRow> &rows = m_commits.records();
    if (const auto chosen = std::ranges::find(rows, m_commit, &GitHistoryRow::revision); chosen != rows.end())
        return int(chosen - rows.begin());
    return rows.isEmpty() ? -1 : 0;
}

void GitReview::follow()
{
    m_currentRow = m_history ? selectedCommit() : selectedChange();
    if (m_history) {
        m_patch.show({.revision = m_commits.records().value(m_currentRow).revision}, m_isBusy);
    } else {
        const GitChangeRow file = m_changes.records().value(m_currentRow);
        m_patch.show({.path = file.path, .staged = file.staged}, m_isBusy);
    }
    emit changed();
}
