#pragma once

#include "base/Scope.h"
#include "workspace/sending/AgentEvents.h"
#include "workspace/sending/ComposerAction.h"
#include "workspace/sending/HeadStart.h"
#include "workspace/sending/Requests.h"
#include "workspace/sending/TurnLaunch.h"
#include "workspace/sending/TurnPreview.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUuid>

class Chats;
class FolderChoice;
class Shipping;
class SitePreview;
struct Core;

/// What the user can do with a message: send it, at once or later, interrupt the agent with it, or go on after a
/// failure.
class Sending : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool canSteer READ canSteer NOTIFY canSteerChanged)
    Q_PROPERTY(ComposerActionEnum::ComposerAction composerAction READ composerAction NOTIFY composerActionChanged)
    Q_PROPERTY(bool canResume READ canResume NOTIFY canResumeChanged)
    Q_PROPERTY(bool isModelPaused READ isModelPaused NOTIFY isModelPausedChanged)

public:
    Sending(Core &core, TurnTools &tools, ApprovalRouting &routing, RightPane &pane, SitePreview &site, Chats &chats,
        FolderChoice &choice, WindowSharing &sharing, Shipping &shipping);

    /// Sends what the composer holds. That gives the running turn of the chat another direction, and waits for
    /// attachments that are still being read.
    Q_INVOKABLE void send();
    /// Sends the chat's last request again, which has failed.
    Q_INVOKABLE void retry(const QUuid &request);
    /// Lets the agent go on with an interrupted reply.
    Q_INVOKABLE void resumeInterrupted(const QUuid &reply);
    /// Refuses what the agent asks for, and tells it what to do instead. False when that is not possible now.
    Q_INVOKABLE bool redirect(const QUuid &approval, const QString &feedback);

    /// A message sent now interrupts the turn of its own chat.
    bool canSteer() const;
    /// Nothing keeps retry() and resumeInterrupted() from beginning a turn now.
    bool canResume() const;
    bool isModelPaused() const;
    /// How the failure of a line reads now. The pause is an argument so that a view's binding follows it.
    Q_INVOKABLE static QString displayReason(const QString &failure, bool isLatest, bool isPaused);

    ComposerAction composerAction() const;
    /// The user has pressed the composer's main button.
    Q_INVOKABLE void runComposerAction();

    /// For turns that nobody has typed.
    TurnLaunch &launch() { return m_launch; }

signals:
    void canSteerChanged();
    void canResumeChanged();
    void isModelPausedChanged();
    void composerActionChanged();

private:
    void watchResuming();
    void watchComposerAction();
    bool isOccupied() const;
    bool hasDraft() const;
    void sendWhenRead();
    void steer();
    void submitInProject(const Submission &submission);
    Task<> submitAfterCheck(Submission submission);

    Core &m_core;
    Chats &m_chats;
    FolderChoice &m_choice;
    Shipping &m_shipping;
    TurnPreview m_preview;
    AgentEvents m_events;
    TurnLaunch m_launch;
    HeadStart m_headStart;
    Requests m_requests;
    Scope m_work;
};
