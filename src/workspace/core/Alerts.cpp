#include "workspace/core/Alerts.h"

#include "engine/library/ThreadInfo.h"

Alerts::Kind Alerts::shown() const
{
    if (!renamingProject().isEmpty())
        return Kind::renameProject;
    if (!renameTarget().isNull())
        return Kind::renameChat;
    return deleteTarget().isNull() ? Kind::none : Kind::deleteChat;
}

void Alerts::askToRename(const QUrl &project, const QString &name)
{
    show({.renamingProject = project, .name = name});
}

void Alerts::askToRename(const ThreadInfo &chat)
{
    show({.renameTarget = chat.id, .name = chat.title()});
}

void Alerts::askToDelete(const ThreadInfo &chat)
{
    show({.deleteTarget = chat.id, .name = chat.title()});
}

void Alerts::show(const Target &target)
{
    m_target = target;
    emit changed();
}
