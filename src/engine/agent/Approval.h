#pragma once

#include <QString>
#include <QUuid>

/// One request of the agent for permission, with all that is needed to show it, to judge it and to answer it.
struct Approval
{
    /// Tells two requests apart, even when the agent repeats one.
    QUuid token = QUuid::createUuid();
    /// The number under which the agent waits for the answer. Negative when it waits in its own queue alone.
    qint64 id = -1;
    /// The file, relative to the project if it lies there, or what the agent calls its request.
    QString title;
    /// What the user reviews: the command, or the change from its first hunk.
    QString details;
    /// "execute" for a command, "edit" for a change of a file; the agent has others.
    QString kind = QStringLiteral("other");
    /// The change of exactly one file inside the project, with its difference.
    bool projectEdit = false;
    /// The same for each request of the same command in the same folder. Empty when this is no command or its folder is
    /// unknown: then nothing may be remembered.
    QByteArray commandKey;

    /// The agent's tool call, if it names one.
    QString callID;
    /// The answers that the agent offers. Without a second one a refusal is sent as a cancelled request.
    QString allow;
    QString deny;
    /// The agent's input in a form that can be compared: its own queue lists the request with the same input.
    QByteArray inputKey;
    /// The request's name in the agent's own queue, when it was found there.
    QString workerRequest;

    /// True for a change that needs no question where edits are approved: of one file, and none that holds secrets.
    bool canAutoEdit() const;
};
