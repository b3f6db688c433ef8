#include "workspace/core/Alerts.h"

#include "engine/library/Conversation.h"
#include "engine/library/ThreadInfo.h"

Alerts::Kind Alerts::shown() const
{
    if (!renamingProject().isEmpty())
        return Kind::renameProject;
    if (!renameTarget().isNull())
        return Kind::renameChat;
    if (deleteTarget().isNull())
        return Kind::none;
    return m_target.isConversation ? Kind::deleteConversation : Kind::deleteChat;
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
    show({.deleteTarget = chat.id, .name = chat.title().simplified()});
}

void Alerts::askToDelete(const Conversation &conversation)
{
    show({.deleteTarget = conversation.id, .isConversation = true, .name = conversation.title().simplified()});
}

void Alerts::show(const Target &target)
{
    m_target = target;
    emit changed();
}
