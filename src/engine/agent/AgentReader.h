#pragma once

#include "engine/agent/AgentMessage.h"

#include <QObject>

#include <simdjson.h>

/// Parses the agent's output into messages.
///
/// The agent repeats the whole output of a command each time the command prints something, so a chatty build is a flood
/// of which little is worth knowing. That is why read() runs on the thread of the agent's pipes, and only the few words
/// that matter reach the main thread, by queued signals.
class AgentReader : public QObject
{
    Q_OBJECT

public:
    /// The project's folder is canonical.
    explicit AgentReader(const QString &folder) : m_folder(folder) {}

    void read(const QByteArray &bytes);

signals:
    void arrived(const QList<AgentMessage> &messages);
    /// A line is longer than any that makes sense. Nothing more arrives.
    void flooded();

private:
    std::optional<AgentMessage> parse(const char *line, qsizetype size);

    const QString m_folder;
    QByteArray m_buffer;
    simdjson::dom::parser m_parser;
    bool m_isFlooded = false;
};
