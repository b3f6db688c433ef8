#pragma once

#include <QString>

/// What the model is told before the first prompt.
struct AgentInstructions
{
    /// What kind of project this is, and what may be done there.
    QString projectGuidance;
    /// The user lets the model see and operate a window of another app.
    bool hasSharedWindow = false;
    /// How to use the relay's tools. Empty in a run that nobody watches.
    QString toolGuidance;
    /// How a coding agent works.
    QString prompt;

    QString text() const;
};
