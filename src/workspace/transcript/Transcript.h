#pragma once

#include "base/Scope.h"
#include "workspace/transcript/ActivitySteps.h"
#include "workspace/transcript/BackgroundRun.h"
#include "workspace/transcript/ChatSearch.h"
#include "workspace/transcript/TranscriptRows.h"

#include <QObject>
#include <QProperty>
#include <qqmlintegration.h>
#include <QUuid>

/// What the user reads of a chat, and how they find a place in it.
class Transcript : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ActivitySteps *steps READ steps CONSTANT)
    Q_PROPERTY(TranscriptRows *rows READ rows CONSTANT)
    Q_PROPERTY(ChatSearch *search READ search CONSTANT)
    Q_PROPERTY(BackgroundRun *backgroundRun READ backgroundRun CONSTANT)
    Q_PROPERTY(QVariant searchTarget READ searchTarget NOTIFY searchTargetChanged)

public:
    Transcript(Core &core, ToolPrompts &prompts, RightPane &pane, Chats &chats, ProjectList &projects);

    ActivitySteps *steps() { return &m_steps; }
    TranscriptRows *rows() { return &m_rows; }
    ChatSearch *search() { return &m_search; }
    BackgroundRun *backgroundRun() { return &m_backgroundRun; }

    /// The line that a search has found. Null again after a moment, or when another chat is opened.
    QUuid searchTarget() const { return m_searchTarget; }
    /// Brings a line of the chat on the screen into view and lights it. A null id puts the light out.
    Q_INVOKABLE void reveal(const QUuid &line);

signals:
    void searchTargetChanged();
    /// Also for the line that is lit already.
    void revealed();

private:
    Task<> clearSearchTarget();

    ActivitySteps m_steps;
    TranscriptRows m_rows;
    ChatSearch m_search;
    BackgroundRun m_backgroundRun;
    Q_OBJECT_BINDABLE_PROPERTY(Transcript, QUuid, m_searchTarget, &Transcript::searchTargetChanged)
    Scope m_work;
};
