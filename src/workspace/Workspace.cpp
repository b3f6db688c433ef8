#include "workspace/Workspace.h"

Workspace::Workspace() = default;
