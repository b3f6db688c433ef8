#include "workspace/computer/WindowSharing.h"

#include "workspace/computer/ComputerPermissions.h"
#include "workspace/core/Core.h"

WindowSharing::WindowSharing(Core &core, ComputerPermissions &permissions) : m_core(core), m_permissions(permissions)
{
    connect(&core.computer, &ComputerUse::changed, this, [this] {
        if (m_session && !m_core.computer.isWindowShared())
            replaceSession(nullptr);
    });
}

void WindowSharing::share(std::unique_ptr<ComputerWindow> window)
{
    replaceSession(std::make_shared<ComputerSession>(std::move(window)));
    m_core.computer.shareWindow();
}

void WindowSharing::replaceSession(std::shared_ptr<ComputerSession> session)
{
    // It lives until the views have let go of it.
    const std::shared_ptr<ComputerSession> former = std::exchange(m_session, std::move(session));
    if (former)
        former->revoke();
    emit sessionChanged();
}

std::function<Task<QString>(QByteArray)> WindowSharing::offer()
{
    if (!m_session)
        return {};
    return [this, session = std::weak_ptr(m_session), run = m_core.turn.run()](
               const QByteArray &request) { return answer(session.lock(), run, request); };
}

Task<QString> WindowSharing::answer(std::shared_ptr<ComputerSession> session, QUuid run, QByteArray request)
{
    const std::function<bool()> valid = [&] {
        const Turn &turn = m_core.turn;
        return session && session == m_session && turn.run() == run && turn.takesRequests() && !turn.inBackground();
    };
    if (!valid() || !m_core.guard.verifyRunProject())
        throw Problem(QStringLiteral("Window sharing ended."));
    co_return co_await m_permissions.withPermissionPrompt(valid, session->run(request));
}
