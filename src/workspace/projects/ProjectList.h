#pragma once

#include <QMap>
#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

class Chats;
struct Core;

/// The projects that the sidebar and the pickers offer, and their names.
class ProjectList : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QList<QUrl> projects READ projects NOTIFY projectsChanged)
    /// The name of the project on the screen. Empty without one.
    Q_PROPERTY(QString currentName READ currentName NOTIFY currentNameChanged)

public:
    ProjectList(Core &core, Chats &chats);

    /// Those with chats by their newest one, then those that were opened, then the one on the screen. It follows a
    /// change of the library when that is announced.
    const QList<QUrl> &projects() const { return m_projects; }

    /// What the user has called it, else the name of its folder.
    Q_INVOKABLE QString projectName(const QUrl &folder) const;
    QString currentName() const;
    /// Asks the user for another name.
    Q_INVOKABLE void startProjectRename(const QUrl &folder);
    /// Without a name it keeps the one it has.
    Q_INVOKABLE void renameProject(const QUrl &folder, const QString &name);

    /// Takes it off the list. Its files, chats, name and permissions stay.
    Q_INVOKABLE void removeSidebarProject(const QUrl &folder);
    void restoreSidebarProject(const QUrl &folder);

signals:
    void projectsChanged();
    void namesChanged();
    void currentNameChanged();

private:
    void readChats();
    void update();

    Core &m_core;
    Chats &m_chats;
    /// Kept, so that a switch costs no walk over all chats.
    QList<QUrl> m_withChats;
    QList<QUrl> m_projects;
    QMap<QString, QString> m_announcedNames;
};
