#include "engine/agent/AgentReader.h"

#include "base/JsonReader.h"
#include "engine/agent/readMessage.h"

static constexpr qsizetype longestLine = 32'000'000;

std::optional<AgentMessage> AgentReader::parse(const char *line, qsizetype size)
{
    auto message = m_parser.parse(line, size);
    if (message.error() == simdjson::STRING_ERROR) {
        const QByteArray repaired = withoutHalfEmoji(QByteArray(line, size));
        message = m_parser.parse(repaired.constData(), repaired.size());
    }
    return message.is_object() ? readMessage(message.value_unsafe(), m_folder) : std::nullopt;
}

void AgentReader::read(const QByteArray &bytes)
{
    if (m_isFlooded)
        return;
    qsizetype searched = m_buffer.size();
    m_buffer.append(bytes);
    QList<AgentMessage> messages;
    qsizetype begin = 0;
    for (qsizetype end; (end = m_buffer.indexOf('\n', searched)) >= 0; begin = searched = end + 1) {
        if (std::optional<AgentMessage> message = parse(m_buffer.constData() + begin, end - begin))
            messages.append(std::move(*message));
    }
    m_buffer.remove(0, begin);
    if (!messages.isEmpty())
        emit arrived(messages);
    if (m_buffer.size() > longestLine) {
        m_isFlooded = true;
        emit flooded();
    }
}
