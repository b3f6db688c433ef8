#pragma once

#include <QString>

struct ThreadInfo;

/// Commits, pushes and deployments.
class Shipping
{
public:
    /// A text such as "push to main", which needs no model. None is understood yet.
    bool isRequest(const QString &text) const
    {
        Q_UNUSED(text)
        return false;
    }
    void runDirect(const QString &text, const ThreadInfo &chat)
    {
        Q_UNUSED(text)
        Q_UNUSED(chat)
    }
};
