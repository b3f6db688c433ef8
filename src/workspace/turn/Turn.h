#pragma once

#include "base/Date.h"
#include "engine/library/ProjectPermission.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>

class Approvals;
class ComputerUse;
class CurrentProject;
class LibraryState;
struct ThreadInfo;

/// The one turn that can run at a time: whose it is, how far it is, and how it is stopped.
class Turn : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QString status READ status NOTIFY statusChanged)
    Q_PROPERTY(bool isRunning READ isRunning NOTIFY statusChanged)

public:
    Turn(LibraryState &library, CurrentProject &project, Approvals &approvals, ComputerUse &computer);

    /// What the user reads about the running turn. Empty while none runs.
    QString status() const { return m_status; }
    void setStatus(const QString &status) { m_status = status; }
    bool isRunning() const { return !status().isEmpty(); }

    /// Changes when a turn is stopped: work that was begun for another one is of no use any more.
    QUuid run() const { return m_run; }

    /// The chat that is being answered, else the one on the screen. Nothing when there is neither.
    const ThreadInfo *workingChat() const;
    ThreadInfo *changeWorkingChat();
    /// The turn that runs belongs to a chat that isn't on the screen.
    bool inBackground() const;

    /// Ends the turn, or the agent that a chat keeps for its next one. It may be called at any time.
    void stop();

    /// The chat that is being answered.
    QUuid workingID;
    /// Nobody has asked for this turn: it came at its set time.
    bool scheduledRun = false;
    /// The project as it was when the turn began.
    std::optional<ProjectPermission> runProject;
    Date started = Date::now();
    /// Where the turn's text begins in its line, in bytes of UTF-8.
    qsizetype replyStart = 0;

signals:
    void statusChanged();

private:
    LibraryState &m_library;
    CurrentProject &m_project;
    Approvals &m_approvals;
    ComputerUse &m_computer;
    Q_OBJECT_BINDABLE_PROPERTY(Turn, QString, m_status, &Turn::statusChanged)
    QUuid m_run = QUuid::createUuid();
};
