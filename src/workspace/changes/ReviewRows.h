#pragma once

#include "base/TextRows.h"
#include "workspace/git/FileKind.h"

#include <qqmlintegration.h>

/// A diff or a file as numbered and coloured rows, for a code view.
class ReviewRows : public TextRows
{
    Q_OBJECT
    QML_ELEMENT
    /// With None the text is coloured as a diff and has no numbers.
    Q_PROPERTY(FileKind::Value fileKind MEMBER m_fileKind NOTIFY fileKindChanged)
    /// The numbers of lines that the file still has are buttons.
    Q_PROPERTY(bool opensLines MEMBER m_opensLines NOTIFY lookChanged)

public:
    ReviewRows();

    RowLook look(int row) const override;

    Q_INVOKABLE int rowBeforeFirstChange() const;
    /// 0 for a row that has none.
    Q_INVOKABLE qint64 lineNumber(int row) const;
    /// The row as it stands in the file, without the sign of a diff.
    Q_INVOKABLE QString code(int row) const;

signals:
    void fileKindChanged();

private:
    QList<QStringView> rows() const;
    void countLines();

    FileKind::Value m_fileKind = FileKind::None;
    bool m_opensLines = false;
    QList<std::optional<qint64>> m_numbers;
};
