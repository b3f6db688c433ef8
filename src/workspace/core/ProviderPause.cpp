#include "workspace/core/ProviderPause.h"

#include "base/Timing.h"
#include "engine/turn/TurnFailure.h"
#include "workspace/core/AccountState.h"
#include "workspace/core/WindowState.h"

ProviderPause::ProviderPause(WindowState &window, AccountState &account) : m_account(account), m_work(window) {}

void ProviderPause::recordResponse(int status, const std::optional<QString> &retryAfter)
{
    m_account.forgetUsage();
    if (const auto pause = pauseAfter(status, retryAfter)) {
        m_isActive = true;
        m_work.restart(QStringLiteral("pause"), wait(*pause));
    }
}

Task<> ProviderPause::wait(std::chrono::seconds time)
{
    co_await delayCountingSleep(time);
    m_isActive = false;
}
