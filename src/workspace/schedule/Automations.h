#pragma once

#include "base/Scope.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>
#include <QUuid>

#include <functional>

class Chats;
struct Core;
struct ScheduledTask;

/// What the user and the agent can do with scheduled tasks.
///
/// Only a folder on a network makes saving and resuming wait, for two seconds at most.
class Automations : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    Automations(Core &core, Chats &chats);

    Q_INVOKABLE void showAutomations();

    /// The stored task. Null when there is none with this id.
    const ScheduledTask *task(const QUuid &id) const;

    /// Binds the task to its folder as that is now and to the account, and stores it. True when it is safe on disk;
    /// else the list is as it was. What `check` throws just before the change keeps it from being made.
    Task<bool> saveAutomation(ScheduledTask task, std::function<void()> check = [] {});
    Q_INVOKABLE void deleteAutomation(const QUuid &id);
    /// Pauses it, or resumes it at its next time.
    Q_INVOKABLE void toggleAutomation(const QUuid &id);
    /// Goes to the chat of its latest run.
    Q_INVOKABLE void openAutomationResult(const QUuid &id);

private:
    Task<> resume(QUuid id, QUrl folder);
    bool stamp(ScheduledTask &task);
    void store(const ScheduledTask &task);

    Core &m_core;
    Chats &m_chats;
    Scope m_work;
};
