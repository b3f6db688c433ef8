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

public:
    ReviewRows();

    RowLook look(int row) const override;

    Q_INVOKABLE int rowBeforeFirstChange() const;

signals:
    void fileKindChanged();

private:
    QList<QStringView> rows() const;
    void countLines();

    FileKind::Value m_fileKind = FileKind::None;
    QList<std::optional<qint64>> m_numbers;
};
