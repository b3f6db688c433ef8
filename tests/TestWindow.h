#pragma once

#include "tests/TestServices.h"
#include "tests/WindowOver.h"
#include "workspace/Workspace.h"

/// A workspace in which no agent runs.
struct IdleWorkspace
{
    TestServices services;
    Workspace workspace{services.forWorkspace()};
};

/// The real window over a workspace of its own.
struct TestWindow : IdleWorkspace, WindowOver
{
    TestWindow() : WindowOver(workspace) {}
};
