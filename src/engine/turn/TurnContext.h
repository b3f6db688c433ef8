#pragma once

#include "engine/library/ThreadInfo.h"

/// What the agent is told beside the user's own words. Paths and pages that come from elsewhere are marked as
/// untrusted.
namespace TurnContext {
/// What is shown beside the chat.
struct Shown
{
    /// Absolute.
    QString file;
    /// As a page, and not as a text.
    bool isPage = false;
};

/// What the message is about when it says "this file". Returns std::nullopt when its attachments say that already.
std::optional<Line::LocalReference> localReference(
    const QString &folder, const std::optional<Shown> &shown, const QList<Source> &sources);

/// The notes before a message: which file or page the user is looking at. Ends with an empty line, or is empty.
QString notes(
    const QString &folder, const std::optional<Line::LocalReference> &reference, const QList<Source> &sources);

/// The message with the texts of its attachments.
QString withSources(const QString &message, const QList<Source> &sources);

/// The message for an agent that was interrupted by it.
QString steering(const QString &prompt);

/// The end of the conversation so far, at most 18,000 characters, for an agent that has not taken part in it.
QString digest(const ThreadInfo &chat);

/// The first prompt of a new agent.
QString firstPrompt(const QString &digest, const QString &prompt);
}
