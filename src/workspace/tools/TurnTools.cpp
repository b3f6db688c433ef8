#include "workspace/tools/TurnTools.h"

#include "base/Problem.h"
#include "engine/relay/Relay.h"
#include "workspace/core/Core.h"

TurnTools::TurnTools(Core &core) : m_core(core) {}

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
    const ThreadInfo *chat = m_core.library.currentChat();
    const std::optional<Account> &account = m_core.library.content().account;
    return m_core.turn.activeRelay() == &relay && m_core.turn.isRunning() && !m_core.turn.scheduledRun() &&
           !m_core.turn.inBackground() && m_core.window.mode() == WindowState::Mode::code &&
           !m_core.window.showingAutomations() && chat && chat->id == relay.chat().id &&
           chat->folder == m_core.project.folder() && account && account->token == relay.chat().token &&
           m_core.guard.verifyRunProject() && m_core.guard.verifyCurrentProject();
}
