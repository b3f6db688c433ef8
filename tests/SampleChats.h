#pragma once

#include "workspace/Workspace.h"

#include <QCoreApplication>

/// Puts chats into a workspace's library, each below the former. Their folders need not exist.
struct SampleChats
{
    Workspace &workspace;

    /// The messages are the user's and the replies in turn.
    QUuid add(const QString &folder, const QString &name, const QStringList &messages = {})
    {
        ThreadInfo chat{.folder = QUrl::fromLocalFile(folder), .name = name};
        for (const QString &message : messages)
            chat.lines.append({.user = chat.lines.size() % 2 == 0, .text = message});
        workspace.library()->change().threads.append(chat);
        return chat.id;
    }

    /// The library announces its changes when the event loop runs.
    static void announce() { QCoreApplication::processEvents(); }
};
