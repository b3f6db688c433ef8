#pragma once

#include "base/Scope.h"
#include "engine/library/ThreadInfo.h"

class Chats;
class RightPane;
class Shipping;
class TurnLaunch;
struct Core;

/// What is sent. Without anything in here it is the content of the composer.
struct Submission
{
    /// The failed request that is sent again.
    QUuid retried = {};
    /// A text that the composer does not hold.
    QString suggestion = {};
    /// The reply that goes on.
    QUuid resumed = {};
    /// The turn before was interrupted by this.
    bool isSteering = false;
};

/// Writes a request into its chat and has it answered.
class Requests
{
public:
    Requests(Core &core, RightPane &pane, Chats &chats, Shipping &shipping, TurnLaunch &launch);

    /// Says in a notice why it is not possible now.
    void submit(const Submission &submission);

private:
    struct Message
    {
        QString text;
        QList<Source> sources;
        std::optional<Line::LocalReference> reference;
    };

    Task<> openAndSubmit(Submission submission);
    bool canBegin(const Submission &submission) const;
    bool isProjectReady();
    void write(const Submission &submission);
    QString textOf(const Submission &submission) const;
    Message messageOf(const Submission &submission) const;
    QString promptOf(const Submission &submission, const Message &message) const;
    bool staysInComposer(const Submission &submission, const Message &message) const;
    void addRequest(const Message &message);

    Core &m_core;
    RightPane &m_pane;
    Chats &m_chats;
    Shipping &m_shipping;
    TurnLaunch &m_launch;
    Scope m_work;
};
