#include "workspace/files/FileRows.h"

#include "engine/files/FileSyntax.h"

#include <algorithm>

using namespace Qt::StringLiterals;

RenderedText RenderedText::of(const QString &content, const QString &extension)
{
    if (content.isEmpty())
        return {{u"Empty file"_s, {0}}, {}};
    QList<qsizetype> starts{content.startsWith(QChar::ByteOrderMark) ? 1 : 0};
    for (qsizetype i = 0; i + 1 < content.size(); ++i) {
        if (content[i] == u'\n')
            starts.append(i + 1);
    }
    return {{content, starts}, FileSyntax::render(content, extension)};
}

void FileRows::show(RenderedText rendered)
{
    m_content = std::move(rendered.lines);
    m_runs = std::move(rendered.runs);
    emit replaced();
}

CodeSource::RowLook FileRows::look(int row) const
{
    RowLook look;
    look.label = QString::number(row + 1);
    return look;
}

QList<CodeSource::Run> FileRows::runs(int row, Span part) const
{
    const qsizetype start = m_content.starts[row];
    QList<Run> inPart;
    auto run = std::ranges::partition_point(m_runs, [&](Run run) { return run.span.end <= start + part.start; });
    for (; run != m_runs.end() && run->span.start < start + part.end; ++run) {
        const Span inRow{std::max(run->span.start - start, part.start), std::min(run->span.end - start, part.end)};
        inPart.append({inRow, run->ink});
    }
    return inPart;
}
