#pragma once

#include "base/CodeSource.h"

/// A text cut into lines and coloured, which takes too long for the main thread.
struct RenderedText
{
    /// A line break at the very end begins no row.
    RowedText lines;
    QList<CodeSource::Run> runs;

    /// A line ends at LF or CR LF, as git counts. An empty file gets a line that says so.
    static RenderedText of(const QString &content, const QString &extension);
};

/// The numbered lines of a file, for a code view. There are none until it has been given a text.
class FileRows : public CodeSource
{
    Q_OBJECT

public:
    void show(RenderedText rendered);

    RowLook look(int row) const override;
    QList<Run> runs(int row, Span part) const override;

    /// Cut off at the end of the text.
    QStringView textIn(Span span) const { return QStringView(m_content.text).mid(span.start, span.end - span.start); }

private:
    /// Counted from the start of the text.
    QList<Run> m_runs;
};
