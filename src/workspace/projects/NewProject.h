#pragma once

#include "base/Scope.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QUrl>

class FolderChoice;
class ProjectList;
class ProjectOpening;
struct Core;

/// What the user enters in the sheet for a new project: a folder that exists, and a name for it.
///
/// Opening the sheet empties it, and closing drops whatever it waits for.
class NewProject : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    Q_PROPERTY(QUrl directory READ directory NOTIFY changed)
    Q_PROPERTY(bool hasDirectory READ hasDirectory NOTIFY changed)
    Q_PROPERTY(QString failure READ failure NOTIFY changed)
    Q_PROPERTY(bool ready READ isReady NOTIFY changed)

public:
    NewProject(Core &core, ProjectList &list, ProjectOpening &opening, FolderChoice &choice);

    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    QUrl directory() const { return m_directory; }
    bool hasDirectory() const { return !directory().isEmpty(); }
    /// Why the folder was refused.
    QString failure() const { return m_failure; }
    /// Whether create() would do anything.
    bool isReady() const;

    /// Lets the user choose the folder. Its name is filled in, unless the user has typed one.
    Q_INVOKABLE void choose();
    Q_INVOKABLE void removeFolder() { m_directory = QUrl(); }
    /// Opens the folder as a project and closes the sheet, or says why not.
    Q_INVOKABLE void create();

signals:
    void nameChanged();
    void changed();

private:
    Task<> chooseFolder();
    Task<> openProject();
    void followSheet();

    Core &m_core;
    ProjectList &m_list;
    ProjectOpening &m_opening;
    FolderChoice &m_choice;
    bool m_isShown = false;
    Q_OBJECT_BINDABLE_PROPERTY(NewProject, QString, m_name, &NewProject::nameChanged)
    /// The name that was last filled in for the user.
    QString m_suggestedName;
    Q_OBJECT_BINDABLE_PROPERTY(NewProject, QUrl, m_directory, &NewProject::changed)
    Q_OBJECT_BINDABLE_PROPERTY(NewProject, QString, m_failure, &NewProject::changed)
    /// A folder on a network takes up to two seconds to answer.
    Q_OBJECT_BINDABLE_PROPERTY(NewProject, bool, m_isOpening, &NewProject::changed)
    Scope m_work;
};
