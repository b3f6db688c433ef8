#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/agent/Access.h"
#include "engine/library/ProjectPermission.h"
#include "workspace/core/DraftID.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QSet>
#include <QTimer>

#include <optional>

class ApprovalState;
class LibraryState;

/// The folder that the user works in, and whether it may be used now.
class CurrentProject : public QObject, private ProblemListener
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QUrl folder READ folder NOTIFY folderChanged)
    Q_PROPERTY(bool hasFolder READ hasFolder NOTIFY folderChanged)
    Q_PROPERTY(bool needsReconnect READ needsReconnect NOTIFY accessChanged)
    Q_PROPERTY(bool folderCheckPending READ folderCheckPending NOTIFY accessChanged)
    Q_PROPERTY(QVariant accessContext READ accessContext NOTIFY accessContextChanged)
    Q_PROPERTY(bool picking READ picking NOTIFY pickingChanged)

public:
    CurrentProject(LibraryState &library, ApprovalState &approvals);

    /// Empty while a new chat has no project.
    QUrl folder() const { return m_folder; }
    bool hasFolder() const { return !folder().isEmpty(); }
    QString path() const { return folder().toLocalFile(); }
    /// Goes to another folder, with what the user has allowed there. On a network that shows a moment later.
    void setFolder(const QUrl &folder);

    /// Compares the folder with the records of a library that has opened late. The user may have begun to work with the
    /// mode on the screen, so that is never widened.
    void checkAgain();

    /// What the composer writes for now.
    DraftID context() const;

    /// The folder is not the one that was remembered, or can't be read: the user has to choose it again.
    bool needsReconnect() const { return m_needsReconnect; }
    /// The folder lies where others keep their files too, and nobody has allowed its use yet.
    bool folderCheckPending() const { return m_folderCheckPending; }

    /// The folder lies on a network, which has not answered yet. That takes two seconds at most.
    bool isBeingChecked() const { return m_isBeingChecked; }

    /// The folder has to be chosen, and never was before.
    bool firstFolderSelection() const;
    /// The path leads to the folder on the screen, and that is still the one that was remembered.
    bool isAt(const QString &path) const;
    /// What the user has allowed in a folder. Returns std::nullopt when it can't be used as it is.
    std::optional<Access> projectAccess(const QString &path);

    /// Looks at the folder again, now that it is wanted. True when it can be used: then it is remembered.
    bool resolve();
    /// The folder is not what it was: the user has to choose it again.
    void disconnect();
    /// Which folder this was when it was chosen, and what is allowed there. Returns std::nullopt when it was never
    /// used.
    std::optional<ProjectPermission> permission() const;
    /// Makes sure that there is a record of a folder that the user has opened. What was allowed in another folder of
    /// the same path is forgotten.
    void rememberFolder(const QString &path);

    /// The user is choosing a folder.
    bool picking() const { return m_picking; }
    void setPicking(bool isPicking) { m_picking = isPicking; }

    /// Changes whenever access to a folder ends or begins. What the user has agreed to before holds no longer then.
    QUuid accessContext() const { return m_accessContext; }
    void renewAccess();

    /// Files may have changed. Says so to all that show them, at most every 250 ms.
    void touchFiles();

signals:
    void folderChanged();
    void accessChanged();
    void pickingChanged();
    void filesChanged();
    void accessContextChanged();

private:
    /// A folder that can't be looked at is a state, and no problem.
    void hear(const Problem &) override {}
    void checkFolder();
    void restoreAccess();
    Task<> restoreRemoteAccess(QString path);

    LibraryState &m_library;
    ApprovalState &m_approvals;
    Q_OBJECT_BINDABLE_PROPERTY(CurrentProject, QUrl, m_folder, &CurrentProject::folderChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(CurrentProject, bool, m_needsReconnect, false, &CurrentProject::accessChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(
        CurrentProject, bool, m_folderCheckPending, false, &CurrentProject::accessChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(CurrentProject, bool, m_isBeingChecked, false, &CurrentProject::accessChanged)
    Q_OBJECT_BINDABLE_PROPERTY_WITH_ARGS(CurrentProject, bool, m_picking, false, &CurrentProject::pickingChanged)
    /// The paths of folders that were recognised since the start.
    QSet<QString> m_resolvedFolders;
    /// The stored mode is not used before the user has left this folder.
    bool m_keepsAsking = false;
    QUuid m_accessContext = QUuid::createUuid();
    QTimer m_quiet;
    bool m_areFilesTouched = false;
    Scope m_work{*this};
};
