#pragma once

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>
#include <QUuid>
#include <QVariant>

struct Conversation;
struct ThreadInfo;

/// The question about a chat or a project that the user is being asked. A new one replaces the one before.
///
/// Nothing is renamed or deleted here: the alert's button does that.
class Alerts : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Kind shown READ shown NOTIFY changed)
    Q_PROPERTY(QUrl renamingProject READ renamingProject NOTIFY changed)
    Q_PROPERTY(QVariant renameTarget READ renameTarget NOTIFY changed)
    Q_PROPERTY(QVariant deleteTarget READ deleteTarget NOTIFY changed)
    Q_PROPERTY(QString targetName READ targetName NOTIFY changed)

public:
    enum class Kind { none, renameProject, renameChat, deleteChat, deleteConversation };
    Q_ENUM(Kind)

    Kind shown() const;
    // At most one of these is set.
    QUrl renamingProject() const { return m_target.renamingProject; }
    QUuid renameTarget() const { return m_target.renameTarget; }
    QUuid deleteTarget() const { return m_target.deleteTarget; }
    /// What the project or chat was called when the alert opened.
    QString targetName() const { return m_target.name; }

    void askToRename(const QUrl &project, const QString &name);
    void askToRename(const ThreadInfo &chat);
    void askToDelete(const ThreadInfo &chat);
    void askToDelete(const Conversation &conversation);
    Q_INVOKABLE void close() { show({}); }

signals:
    void changed();

private:
    struct Target
    {
        QUrl renamingProject = {};
        QUuid renameTarget = {};
        QUuid deleteTarget = {};
        bool isConversation = false;
        QString name = {};
    };

    void show(const Target &target);

    Target m_target;
};
