#pragma once

#include "base/RecordList.h"
#include "base/Scope.h"
#include "workspace/files/ProjectItem.h"

struct FolderRow
{
    /// Its path.
    QString id;
    QString name;
    bool isFolder = false;

    bool operator==(const FolderRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(FolderRow, (), (id, name, isFolder))

/// What may be seen in a folder of the project, folders first.
class FolderListing : public ProjectItem
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(bool isListed READ isListed NOTIFY firstListed)
    Q_PROPERTY(QString returningTo READ returningTo CONSTANT)

public:
    FolderListing(Core &core, RightPane &pane, WebTab &tab, QObject *parent);

    RecordList<FolderRow> *rows() { return &m_rows; }
    bool isListed() const { return m_isListed; }

    /// The folder or file that the user has left with Back. Empty when there is none.
    QString returningTo() const { return m_returningTo; }
    /// -1 when it is not listed.
    Q_INVOKABLE int returningRow() const;

signals:
    void firstListed();

private:
    void reload() override;
    Task<> list();

    const QString m_returningTo;
    RecordList<FolderRow> m_rows;
    bool m_isListed = false;
    Scope m_work;
};
