#pragma once

#include "base/RecordList.h"
#include "workspace/transcript/TranscriptRow.h"

#include <qqmlintegration.h>

/// The lines of a chat as the rows of a list.
class ChatRows : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a TranscriptRow. It is reset for another chat.
    Q_PROPERTY(QAbstractItemModel *model READ model CONSTANT)

public:
    QAbstractItemModel *model() { return &m_rows; }
    const QList<TranscriptRow> &all() const { return m_rows.records(); }

    /// The first row of a line. -1 when it has none.
    int rowOf(const QUuid &line) const
    {
        const auto row = std::ranges::find(all(), line, [](const TranscriptRow &row) { return row.id.line; });
        return row == all().end() ? -1 : int(row - all().begin());
    }

signals:
    /// A prompt was added or is the last line again, or a reply has begun.
    void turnBegan();

protected:
    RecordList<TranscriptRow> m_rows;
};
