#include "workspace/git/PatchRows.h"

#include "base/inBackground.h"
#include "base/useLargePages.h"
#include "engine/files/FileSyntax.h"
#include "engine/files/ProjectFileSearch.h"

#include <QFileInfo>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostColouredBytes = 4'096;

// Only now, so that the rows are made once, in whatever order the properties were set.
void PatchRows::componentComplete()
{
    connect(this, &PatchRows::patchChanged, this, &PatchRows::readPatch);
    connect(this, &PatchRows::sourceChanged, this, &PatchRows::readSource);
    connect(this, &PatchRows::pathChanged, this, &PatchRows::readSource);
    connect(this, &PatchRows::pathChanged, this, &CodeSource::replaced);
    readPatch();
}

void PatchRows::readPatch()
{
    m_rows = ReviewPatch::lines(m_patch, FileKind::toChangeKind(m_kind));
    readSource();
}

void PatchRows::readSource()
{
    m_work.stop();
    m_context.clear();
    m_expanded.clear();
    show(m_rows);
    const bool hasFolds = std::ranges::any_of(m_rows, [](const auto &row) { return row.hidden.has_value(); });
    if (hasFolds && m_source.endsWith(u'/' + m_path))
        m_work.start(fillFolds(m_source.chopped(m_path.size()), m_source));
}

static QStringList linesOfFile(const QString &folder, const QString &file)
{
    return ProjectFileSearch(folder).read(file).split(u'\n');
}

Task<> PatchRows::fillFolds(QString folder, QString file)
{
    m_context = co_await inBackground(&linesOfFile, folder, file);
    emit foldsChanged();
}

bool PatchRows::canOpen(const ReviewPatch::Row &fold) const
{
    // A hunk that begins at line 0 can put a fold before the file's start.
    return fold.hidden->first >= 1 && fold.hidden->end <= m_context.size() + 1;
}

PatchRows::Rows PatchRows::unfolded() const
{
    Rows rows;
    for (const ReviewPatch::Row &row : m_rows) {
        rows.append(row);
        if (!m_expanded.contains(row.id))
            continue;
        for (qint64 number = row.hidden->first; number < row.hidden->end; ++number)
            rows.append({row.id, number, m_context[number - 1]});
    }
    return rows;
}

// Only what lies between an equal beginning and an equal end is replaced, so the view keeps its place and selection.
void PatchRows::show(const Rows &rows)
{
    const auto readsAlike = [](const ReviewPatch::Row &row, const ReviewPatch::Row &other) {
        return row.hidden.has_value() == other.hidden.has_value() && row.code == other.code;
    };
    // The former rows point into it.
    const QString formerText = text();
    const Rows former = std::exchange(m_shown, rows);
    const auto [from, to] = std::ranges::mismatch(former, rows, readsAlike);
    const auto fromEnd = std::mismatch(
        former.rbegin(), std::reverse_iterator(from), rows.rbegin(), std::reverse_iterator(to), readsAlike);
    const int first = int(to - rows.begin()), last = int(fromEnd.second - rows.rbegin());

    RowedText content;
    content.text.reserve(m_patch.size());
    // A line can have megabytes, and touching them page by page would take longer than copying them.
    useLargePages(content.text.constData(), std::size_t(m_patch.size()) * sizeof(QChar));
    for (const ReviewPatch::Row &row : rows) {
        // A fold takes no line of what is copied.
        if (!content.starts.isEmpty() && !isButton(content.rowCount() - 1))
            content.text += u'\n';
        content.starts.append(content.text.size());
        content.text += row.code;
    }
    m_content = std::move(content);
    for (int row = 0; row < rowCount(); ++row)
        m_shown[row].code = QStringView(m_content.text).sliced(m_content.starts[row], m_shown[row].code.size());
    emit spliced(first, int(former.size()) - first - last, rowCount() - first - last);
    emit foldsChanged();
    emit markChanged();
}

CodeSource::RowLook PatchRows::look(int row) const
{
    const ReviewPatch::Row &shown = m_shown[row];
    RowLook look;
    if (shown.hidden) {
        look.labelIsButton = canOpen(shown);
        return look;
    }
    const bool isRemoved = shown.sign == u'-';
    if (isRemoved || shown.sign == u'+')
        look.tint = isRemoved ? Ink::removed : Ink::added;
    if (shown.number)
        look.label = QString::number(*shown.number);
    look.labelInk = look.tint.value_or(Ink::subtle);
    look.labelIsButton = m_opensLines && shown.number && !isRemoved;
    look.labelTip = isRemoved ? u"Removed line"_s : look.labelIsButton ? u"Open in source"_s : QString();
    return look;
}

QList<CodeSource::Run> PatchRows::runs(int row, Span part) const
{
    const QStringView code = m_shown[row].code;
    if (code.size() > mostColouredBytes || code.toUtf8().size() > mostColouredBytes)
        return {};
    QList<Run> runs = FileSyntax::render(code, QFileInfo(m_path).suffix());
    runs.removeIf([part](const Run &run) { return run.span.end <= part.start || run.span.start >= part.end; });
    return runs;
}

int PatchRows::markedRow() const
{
    const auto row = std::ranges::find(m_shown, m_returnRow, &ReviewPatch::Row::id);
    return row == m_shown.end() ? -1 : int(row - m_shown.begin());
}

QVariantMap PatchRows::folds() const
{
    QVariantMap folds;
    for (int row = 0; row < rowCount(); ++row) {
        const ReviewPatch::Row &fold = m_shown[row];
        if (!fold.hidden)
            continue;
        const qint64 count = fold.hidden->count();
        const QString title = (count == 1 ? u"%1 unmodified line"_s : u"%1 unmodified lines"_s).arg(count);
        folds[QString::number(row)] = QVariantMap{
            {u"title"_s, title}, {u"isOpen"_s, m_expanded.contains(fold.id)}, {u"canOpen"_s, canOpen(fold)}};
    }
    return folds;
}

void PatchRows::press(int row)
{
    if (row < 0 || row >= rowCount() || !look(row).labelIsButton)
        return;
    const ReviewPatch::Row pressed = m_shown.at(row);
    if (!pressed.hidden) {
        emit lineOpened(pressed.id, double(*pressed.number), rowText(row).toString());
        return;
    }
    if (!m_expanded.remove(pressed.id))
        m_expanded.insert(pressed.id);
    show(unfolded());
}
