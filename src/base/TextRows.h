#pragma once

#include "base/CodeSource.h"

/// A text with one row for each "\n", and one more. A text that ends with a line break has an empty last row.
class TextRows : public CodeSource
{
    Q_OBJECT
    Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged)
    Q_PROPERTY(int count READ rowCount NOTIFY textChanged)

public:
    TextRows() { m_content.starts = {0}; }

    /// A text that only has grown, as code does while a reply streams, keeps the rows that it had.
    void setText(const QString &text);

signals:
    /// Comes before the view hears of the new rows.
    void textChanged();
};
