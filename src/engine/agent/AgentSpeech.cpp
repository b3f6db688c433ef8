#include "engine/agent/AgentSpeech.h"

using namespace Qt::StringLiterals;

QString AgentSpeech::take(const AgentText &text)
{
    if (std::exchange(m_message, text.message) != text.message) {
        m_held.clear();
        m_isMessageRead = false;
    }
    if (m_isMessageRead)
        return text.piece;
    m_held += text.piece;
    if (m_held.isEmpty() || m_summary.startsWith(m_held))
        return {};
    m_isMessageRead = true;
    return std::exchange(m_hasSpoken, true) ? u"\n\n"_s + m_held : m_held;
}
