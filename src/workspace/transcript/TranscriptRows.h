#pragma once

#include "workspace/transcript/ChatRows.h"
#include "workspace/transcript/LineCutter.h"

#include <QDeadlineTimer>
#include <QObject>
#include <qqmlintegration.h>
#include <QTimer>

class ActivitySteps;
class Chats;
class ProjectList;
class ToolPrompts;
struct Core;
struct ThreadInfo;

/// A message of the user, as the jump strip shows it.
struct PromptMark
{
    QUuid id;
    /// As many of its first characters as are shown, and as are read aloud.
    QString preview;
    QString label;

    bool operator==(const PromptMark &) const = default;
};
BOOST_DESCRIBE_STRUCT(PromptMark, (), (id, preview, label))

/// The chat on the screen as the rows of a list. They follow a turn at most 20 times a second, and only the rows of a
/// line that has changed are made again.
class TranscriptRows : public ChatRows
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// Each a PromptMark.
    Q_PROPERTY(QAbstractItemModel *prompts READ prompts CONSTANT)

public:
    TranscriptRows(Core &core, Chats &chats, ActivitySteps &steps, ToolPrompts &toolPrompts, ProjectList &projects);

    QAbstractItemModel *prompts() { return &m_prompts; }

    /// The index among the prompts of the last one that begins at this row or above it, else of the first.
    int promptAt(int row) const;

    /// Shows or hides the steps of a run of tool calls, until the chat is left.
    Q_INVOKABLE void expand(const QUuid &line, int run, bool isExpanded);

private:
    struct ShownLine
    {
        Line line;
        LineSituation situation;
        int rowCount = 0;
    };

    void updateSoon();
    void update();
    void showChat(const ThreadInfo &chat);
    void showChanges(const ThreadInfo &chat);
    void showPrompts();
    QList<LineSituation> situationsOf(const ThreadInfo &chat) const;
    std::optional<LiveTurn> liveTurn() const;

    Core &m_core;
    ActivitySteps &m_steps;
    ToolPrompts &m_toolPrompts;
    ProjectList &m_projects;

    QUuid m_chat;
    QList<ShownLine> m_lines;
    QHash<QUuid, QSet<int>> m_expandedRuns;
    LineCutter m_cutter;
    RecordList<PromptMark> m_prompts;
    QList<int> m_promptRows;

    QDeadlineTimer m_quietTime;
    QTimer m_nextUpdate;
};
