#pragma once

#include "base/RecordList.h"
#include "workspace/changes/ChangeRow.h"
#include "workspace/changes/LiveSummary.h"

/// What the side pane says about the changes against HEAD.
class InspectorState : public LiveSummary
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title NOTIFY summaryChanged)
    /// What stands in the place of the totals. Empty when they say more.
    Q_PROPERTY(QString status READ status NOTIFY summaryChanged)
    /// Of ChangeRow.
    Q_PROPERTY(QAbstractItemModel *files READ files CONSTANT)

public:
    InspectorState() : LiveSummary(false) {}

    QString title() const;
    QString status() const;
    QAbstractItemModel *files() { return &m_files; }

private:
    void adoptSummary() override;

    RecordList<ChangeRow> m_files;
};
