#pragma once

#include "engine/agent/AgentMessage.h"

/// Picks out of all that the agent says what is meant for the user.
class AgentSpeech
{
public:
    /// Called with each prompt.
    void begin() { *this = {}; }
    /// When a conversation grows too long the agent has its model sum it up, and repeats that among its messages.
    void skip(const QString &summary) { m_summary = summary; }

    /// What the user reads now. Each message begins a paragraph.
    QString take(const AgentText &text);

private:
    QString m_summary;
    QString m_message;
    /// What has come of a message that may turn out to be the summary.
    QString m_held;
    bool m_isMessageRead = false;
    bool m_hasSpoken = false;
};
