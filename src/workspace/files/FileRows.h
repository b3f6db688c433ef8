#pragma once

#include "base/CodeSource.h"

/// A text cut into lines and coloured, which takes too long for the main thread.
struct RenderedText
{
    QString text;
    /// Where each line begins. A line break at the very end begins none.
    QList<qsizetype> starts;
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

    QString text() const override { return m_shown.text; }
    int rowCount() const override { return int(m_shown.starts.size()); }
    Span span(int row) const override;
    RowLook look(int row) const override;
    QList<Run> runs(int row, Span part) const override;

    /// Cut off at the end of the text.
    QStringView textIn(Span span) const { return QStringView(m_shown.text).mid(span.start, span.end - span.start); }

private:
    RenderedText m_shown;
};
