#pragma once

#include "engine/agent/Approval.h"
#include "engine/agent/ToolInput.h"
#include "engine/library/Line.h"

/// Writes what the agent does into the reply of a turn. Each piece costs its own length, however long the reply has
/// grown.
///
/// It knows offsets in the reply, but keeps no text: the reply lies in the library and is handed over each time.
class ReplyWriter
{
public:
    ReplyWriter() = default;
    /// The reply may hold the text of an earlier turn that this one continues.
    ReplyWriter(const QUuid &run, const QString &folder, const Line &reply);

    void addText(Line &reply, const QString &piece);
    /// Something is being done that is no tool call.
    void addActivity(Line &reply, const QString &title) const;
    /// The step of an earlier call with this id stays as it is from now on.
    void beginTool(Line &reply, const QString &callID) const;
    void addTool(Line &reply, const QString &callID, const QString &title, const ToolInput &input) const;
    /// What the tool call is about to change, taken from its request for permission.
    void addEdit(Line &reply, const Approval &approval) const;
    /// False when the reply has no such step.
    bool finishTool(Line &reply, const QString &callID) const;

    /// What fits into a line: no project folder before a path, and not more than 95 characters.
    QString shortTitle(const QString &title) const;
    /// By which the tool call is found among the steps of a reply that several turns have written.
    QString stepID(const QString &callID) const;
    /// What this turn has written.
    QString newText(const Line &reply) const { return QString(reply.text).mid(m_start); }

private:
    Line::Step *step(Line &reply, const QString &callID) const;

    QString m_run;
    QString m_folder;
    qsizetype m_start = 0;
    /// Of the whole text, in UTF-8.
    int m_bytes = 0;
};

/// Adds to the list of what the reply has done.
void addAction(Line &reply, const QString &action);
