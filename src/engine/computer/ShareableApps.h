#pragma once

#include "base/Task.h"
#include "platform/apps/RunningApp.h"

/// Which applications the agent may see and use: none that runs commands, keeps secrets or grants rights.
namespace ShareableApps {
/// False for an identifier, a window class or a program whose name tells of such an application.
bool allowedBundle(const QString &name);
bool available(const RunningApp &app);

Task<QList<RunningApp>> running();
/// std::nullopt unless it is installed and shareable.
Task<std::optional<DesktopEntry>> installed(QString id);
/// Gives the process that shows the application's window, or after 10 s the one that was started.
Task<int> launch(DesktopEntry entry);
}
