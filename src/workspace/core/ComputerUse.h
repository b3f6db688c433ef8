#pragma once

#include <QUuid>

/// The window of another program that the user shares with the agent.
class ComputerUse
{
public:
    /// The chat that may use it.
    QUuid computerUseID;

    void revoke() { computerUseID = {}; }
};
