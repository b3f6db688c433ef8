#include "workspace/tools/TurnTools.h"

#include "base/Problem.h"
#include "engine/relay/Relay.h"
#include "workspace/core/Core.h"

TurnTools::TurnTools(Core &core, ToolPrompts &prompts) : m_core(core), m_prompts(prompts) {}

NativeTools::Table TurnTools::offeredTo(const Relay &relay)
{
    NativeTools::Table offered;
    for (const auto [name, tool] : m_tools.asKeyValueRange()) {
        offered[name] = [this, relay = &relay, tool = tool](
                            const QJsonObject &arguments) { return call(relay, tool, arguments); };
    }
    return offered;
}

Task<QJsonObject> TurnTools::call(const Relay *relay, Tool tool, QJsonObject arguments)
{
    const QUrl folder = m_core.project.folder();
    // A chat keeps its relay from turn to turn, so the relay alone doesn't say that the turn is still the same.
    const auto valid = [this, relay, folder, run = m_core.turn.run()] {
        return m_core.turn.run() == run && m_core.project.folder() == folder && isOnScreen(*relay);
    };
    if (!valid())
        throw Problem(QStringLiteral("Requires the active project chat."));
    const ToolCall call{arguments, folder, relay->chat().token, valid, &m_prompts};
    co_return co_await tool(call);
}

bool TurnTools::isOnScreen(const Relay &relay)
{
    const ThreadInfo *chat = m_core.library.currentChat();
    const std::optional<Account> &account = m_core.library.content().account;
    return m_core.turn.activeRelay() == &relay && m_core.turn.takesRequests() && !m_core.turn.scheduledRun() &&
           !m_core.turn.inBackground() && m_core.window.mode() == WindowState::Mode::code &&
           !m_core.window.showingAutomations() && chat && chat->id == relay.chat().id &&
           chat->folder == m_core.project.folder() && account && account->token == relay.chat().token &&
           m_core.guard.verifyRunProject() && m_core.guard.verifyCurrentProject();
}
