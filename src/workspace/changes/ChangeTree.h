#pragma once

#include "base/RecordList.h"
#include "workspace/changes/ChangeRow.h"
#include "workspace/changes/ChangesTabState.h"

/// The files that pass a tab's filter, grouped by folders that fold. It lives while the tree is shown.
class ChangeTree : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(ChangesTabState *changes MEMBER m_changes REQUIRED)
    /// Of ChangeRow.
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    /// The whole list is folded.
    Q_PROPERTY(bool isCollapsed MEMBER m_isCollapsed NOTIFY rowsChanged)

public:
    QAbstractItemModel *rows() { return &m_rows; }
    /// -1 when the selected file has no row.
    Q_INVOKABLE int selectedRow() const;

    /// Folds or unfolds a folder. The empty path stands for the whole list.
    Q_INVOKABLE void toggle(const QString &folder);
    /// Selects a file. In a narrow tab it takes the place of the tree.
    Q_INVOKABLE void choose(const QString &path);
    /// The same for the first file, if there is one.
    Q_INVOKABLE void chooseFirst();

signals:
    void rowsChanged();
    /// Another file is selected, and its folders are unfolded.
    void selectionMoved();

private:
    void classBegin() override {}
    void componentComplete() override;
    void makeRows();
    void unfoldSelection();

    ChangesTabState *m_changes = nullptr;
    RecordList<ChangeRow> m_rows;
    bool m_isCollapsed = false;
};
