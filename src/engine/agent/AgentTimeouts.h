#pragma once

#include <QList>

#include <chrono>

/// How long the agent may take. Tests are in more of a hurry.
struct AgentTimeouts
{
    /// Until it is ready for the first prompt.
    std::chrono::milliseconds start = std::chrono::seconds(35);
    /// After each of these silences its list of waiting requests is looked at. After the last one it has failed.
    QList<std::chrono::milliseconds> silences = {std::chrono::seconds(6), std::chrono::seconds(12),
        std::chrono::seconds(42), std::chrono::seconds(60), std::chrono::seconds(60)};
    /// Between two looks while a command runs in silence.
    std::chrono::milliseconds command = std::chrono::seconds(30);
    /// Between two questions whether it is still at work, and between a decision and a look whether it was taken.
    std::chrono::milliseconds answer = std::chrono::seconds(3);
};
