#pragma once

#include "engine/agent/Access.h"
#include "workspace/library/DraftID.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QSet>

#include <optional>

class Approvals;
class LibraryState;

/// The folder that the user works in, and whether it may be used now.
class CurrentProject : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QUrl folder READ folder NOTIFY folderChanged)
    Q_PROPERTY(bool needsReconnect READ needsReconnect NOTIFY accessChanged)
    Q_PROPERTY(bool folderCheckPending READ folderCheckPending NOTIFY accessChanged)

public:
    CurrentProject(LibraryState &library, Approvals &approvals);

    /// Empty while a new chat has no project.
    QUrl folder() const { return m_folder; }
    QString path() const { return folder().toLocalFile(); }
    /// Goes to another folder, with what the user has allowed there.
    void setFolder(const QUrl &folder);

    /// What the composer writes for now.
    DraftID context() const;

    /// The folder is not the one that was remembered, or can't be read: the user has to choose it again.
    bool needsReconnect() const { return m_needsReconnect; }
    /// The folder lies where others keep their files too, and nobody has allowed its use yet.
    bool folderCheckPending() const { return m_folderCheckPending; }

    /// Changes whenever access to a folder ends or begins. What the user has agreed to before holds no longer then.
    QUuid accessContext = QUuid::createUuid();

signals:
    void folderChanged();
    void accessChanged();
    /// Files of the project may have changed: what shows them reads them again.
    void filesChanged();

private:
    std::optional<Access> projectAccess(const QString &path);

    LibraryState &m_library;
    Approvals &m_approvals;
    Q_OBJECT_BINDABLE_PROPERTY(CurrentProject, QUrl, m_folder, &CurrentProject::folderChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(CurrentProject, bool, m_needsReconnect, false, &CurrentProject::accessChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(
        CurrentProject, bool, m_folderCheckPending, false, &CurrentProject::accessChanged)
    /// The paths of folders that were recognised since the start.
    QSet<QString> m_resolvedFolders;
};
