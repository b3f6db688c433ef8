#pragma once

#include <QString>
#include <QUuid>

class QJsonObject;

/// One request of the agent for permission, with all that is needed to show it, to judge it and to answer it.
struct Approval
{
    /// Tells two requests apart, even when the agent repeats one.
    QUuid token = QUuid::createUuid();
    /// The JSON-RPC id of the request. Negative when it waits in its own queue alone.
    qint64 id = -1;
    /// The file, relative to the project if it lies there, or what the agent calls its request.
    QString title;
    /// What the user reviews: the command, or the change from its first hunk.
    QString details;
    /// "execute" for a command, "edit" for a change of a file; the agent has others.
    QString kind = QStringLiteral("other");
    /// The change of exactly one file, with its diff.
    bool fileEdit = false;
    /// The same inside the project.
    bool projectEdit = false;
    /// The same for each request of the same command in the same folder. Empty when this is no command or its folder is
    /// unknown: then nothing may be remembered.
    QByteArray commandKey;

    /// The agent's tool call, if it names one.
    QString callID;
    /// The answers that the agent offers. Without a second one a refusal is sent as a cancelled request.
    QString allow;
    QString deny;
    /// What the agent wants to do, in a form that can be compared: its own queue lists the same request with the same
    /// input. Empty when this is neither a command nor an edit.
    QByteArray inputKey;
    /// The request's id in the agent's own queue, when it was found there.
    QString workerRequest;

    /// Reads the "toolCall" of a request. The project's folder is canonical. Asks the file system where links lead, so
    /// it is called on a worker's thread.
    static Approval make(
        qint64 id, const QJsonObject &toolCall, const QString &folder, const QString &allow, const QString &deny);

    /// What `inputKey` holds for this input of a command or an edit.
    static QByteArray inputKeyOf(QJsonObject input, const QString &kind);

    /// The request of a command does not say where it will run, so that is added when the agent has told it. An empty
    /// folder is unknown.
    void setCommandFolder(const QString &commandFolder, const QString &projectFolder);

    /// True for a command that does nothing but ask the user what it may do.
    bool asksItself() const;
    /// True for a change that needs no question where edits are approved: of one file, and none that holds secrets.
    bool canAutoEdit() const;
    /// The same for one outside the project, such as a temporary file.
    bool canAutoEditOutside() const;
};
