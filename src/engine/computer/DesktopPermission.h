#pragma once

#include "base/Problem.h"

/// The desktop does not allow what computer use needs. The model reads the sentence.
struct DesktopPermission : Problem
{
    enum class Kind { screen, input, controls };

    explicit DesktopPermission(Kind kind);

    static QString titleOf(Kind kind);
    /// Like "The system blocked window screenshots."
    static QString refusalOf(Kind kind);

    Kind kind;
};

/// What the desktop allows now.
struct DesktopPermissions
{
    bool input = false;
    bool screen = false;
    bool accessibility = false;

    /// Waits for the desktop, so call it in the background.
    static DesktopPermissions test();
};
