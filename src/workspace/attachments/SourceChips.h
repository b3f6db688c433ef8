#pragma once

#include "base/RecordList.h"
#include "workspace/attachments/ShownSource.h"

#include <qqmlintegration.h>

class SourceReview;
struct Core;

/// The rows of chips: one in the composer, and one above each sent message that has attachments.
class SourceChips : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a SourceRow.
    Q_PROPERTY(QAbstractItemModel *ofDraft READ ofDraft CONSTANT)
    Q_PROPERTY(bool draftHasAny READ draftHasAny NOTIFY draftHasAnyChanged)

public:
    SourceChips(Core &core, SourceReview &review);

    RecordList<SourceRow> *ofDraft() { return &m_ofDraft; }
    bool draftHasAny() const { return m_ofDraft.rowCount() > 0; }
    /// The same for a line of the chat on the screen. The caller owns the list, which never changes.
    Q_INVOKABLE QAbstractItemModel *ofLine(const QUuid &line) const;

    /// These open the review at the chip with this index.
    Q_INVOKABLE void reviewInDraft(int index);
    Q_INVOKABLE void reviewInLine(const QUuid &line, int index);

signals:
    void draftHasAnyChanged();

private:
    void showDraft();
    QList<Source> sourcesOf(const QUuid &line) const;

    Core &m_core;
    SourceReview &m_review;
    RecordList<SourceRow> m_ofDraft;
};
