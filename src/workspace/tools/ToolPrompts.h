#pragma once

#include "workspace/tools/ToolPrompt.h"

#include "base/Timing.h"

#include <functional>

struct Core;

/// What a tool call wants of the user, and for how long.
struct ToolRequest
{
    ToolPrompt::Content prompt;
    /// An action on the screen, which needs no card while the user has enabled computer use.
    bool computerAction = false;
    /// Counts only when it is earlier than the usual deadline.
    std::optional<BootClock::time_point> until = {};
    /// Whether the chat and the turn of the call are still the current ones. Asked whenever the core changes in a way
    /// that could end that, and when the answer comes.
    std::function<bool()> valid;
    /// What the call hears when the user declines or leaves the chat.
    QString refusal = QStringLiteral("Declined, expired or chat changed. Do not retry.");
    /// The same when its time is over.
    QString expiry = QStringLiteral("Nobody answered in time. Do not retry.");
};

/// Shows the questions and consent requests of tool calls, one at a time, in the order in which they came.
class ToolPrompts : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ToolPrompt *toolPrompt READ toolPrompt NOTIFY toolPromptChanged)

public:
    explicit ToolPrompts(Core &core);

    /// The one on the screen. Null when no call waits for the user.
    ToolPrompt *toolPrompt() const { return m_shown; }

    /// Gives the user's answer, which is never empty. Anything else is a Problem, in words for the model. When the task
    /// ends, its card goes with it.
    Task<QString> requestTool(ToolRequest request);

    /// Takes the card off the screen. Its call is refused.
    void withdraw() { show(nullptr); }

signals:
    void toolPromptChanged();
    /// The waiting calls look again.
    void situationChanged();

private:
    class Ticket;

    void show(ToolPrompt *prompt);
    void release(ToolPrompt *prompt);
    bool isGranted(const ToolRequest &request) const;
    Task<> nextChange(BootClock::time_point deadline);

    Core &m_core;
    /// Of all calls that wait, the oldest first. Only that one is ever shown.
    QList<ToolPrompt *> m_queue;
    ToolPrompt *m_shown = nullptr;
};
