#pragma once

#include "workspace/computer/ComputerSession.h"

#include <functional>

class ComputerPermissions;
struct Core;

/// Holds the session of the window that the user shares, until the core revokes computer use.
class WindowSharing : public QObject
{
    Q_OBJECT

public:
    WindowSharing(Core &core, ComputerPermissions &permissions);

    /// Null while no window is shared.
    ComputerSession *session() const { return m_session.get(); }
    void share(std::unique_ptr<ComputerWindow> window);

    /// What answers the agent's requests in the turn that runs now. Empty while no window is shared.
    std::function<Task<QString>(QByteArray)> offer();

signals:
    void sessionChanged();

private:
    void replaceSession(std::shared_ptr<ComputerSession> session);
    Task<QString> answer(std::shared_ptr<ComputerSession> session, QUuid run, QByteArray request);

    Core &m_core;
    ComputerPermissions &m_permissions;
    /// A request that is being answered holds it too.
    std::shared_ptr<ComputerSession> m_session;
};
