#pragma once

#include "engine/tabs/TabPane.h"

#include <QList>

/// What a tab shows, and where Back and Forward lead.
struct PaneHistory
{
    TabPane pane;
    /// In both stacks the nearest is the last.
    QList<TabPane> backStack = {};
    QList<TabPane> forwardStack = {};

    bool operator==(const PaneHistory &) const = default;

    void visit(const TabPane &next)
    {
        backStack.append(std::exchange(pane, next));
        forwardStack.clear();
    }

    bool canTravel(bool back) const { return !(back ? backStack : forwardStack).isEmpty(); }

    void travel(bool back)
    {
        if (canTravel(back))
            (back ? forwardStack : backStack).append(std::exchange(pane, (back ? backStack : forwardStack).takeLast()));
    }
};
