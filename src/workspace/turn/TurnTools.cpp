#include "workspace/turn/TurnTools.h"

#include "base/Problem.h"
#include "engine/relay/Relay.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

TurnTools::TurnTools(
    LibraryState &library, WindowState &window, CurrentProject &project, Turn &turn, ProjectGuard &guard)
    : m_library(library)
    , m_window(window)
    , m_project(project)
    , m_turn(turn)
    , m_guard(guard)
{
}

NativeTools::Table TurnTools::offeredTo(const Relay &relay)
{
    NativeTools::Table offered;
    for (const auto [name, tool] : tools.asKeyValueRange()) {
        offered[name] = [this, relay = &relay, tool = tool](
                            const QJsonObject &arguments) { return call(relay, tool, arguments); };
    }
    return offered;
}

Task<QJsonObject> TurnTools::call(const Relay *relay, NativeTools::Tool tool, QJsonObject arguments)
{
    if (!isOnScreen(*relay))
        throw Problem(QStringLiteral("Requires the active project chat."));
    co_return co_await tool(arguments);
}

bool TurnTools::isOnScreen(const Relay &relay)
{
    const ThreadInfo *chat = m_library.currentChat();
    const std::optional<Account> &account = m_library.content().account;
    return m_turn.activeRelay() == &relay && m_turn.isRunning() && !m_turn.scheduledRun && !m_turn.inBackground() &&
           m_window.mode() == WindowState::code && !m_window.showingAutomations() && chat &&
           chat->id == relay.chat().id && chat->folder == m_project.folder() && account &&
           account->token == relay.chat().token && m_guard.verifyRunProject() && m_guard.verifyCurrentProject();
}
