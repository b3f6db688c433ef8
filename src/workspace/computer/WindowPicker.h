#pragma once

#include "base/Scope.h"
#include "engine/computer/ComputerWindow.h"
#include "platform/apps/RunningApp.h"

#include <QObject>
#include <qqmlintegration.h>

class ComputerPermissions;
class WindowSharing;
struct Core;

/// The sheet in which the user chooses the window to share. It forgets the choice when it closes.
class WindowPicker : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool isOpen READ isOpen WRITE setOpen NOTIFY changed)
    Q_PROPERTY(QStringList appNames READ appNames NOTIFY appsChanged)
    /// Empty until a window is chosen.
    Q_PROPERTY(QString targetName READ targetName NOTIFY changed)
    Q_PROPERTY(QString issue READ issue NOTIFY changed)
    Q_PROPERTY(bool canShare READ canShare NOTIFY changed)

public:
    WindowPicker(Core &core, ComputerPermissions &permissions, WindowSharing &sharing);

    bool isOpen() const { return m_isOpen; }
    void setOpen(bool isOpen);
    QStringList appNames() const;
    QString targetName() const { return m_target ? m_target->name() : QString(); }
    QString issue() const { return m_issue; }
    bool canShare() const;

    /// Asks the desktop again what it allows and which apps run.
    Q_INVOKABLE void refreshAccess() { m_work.restart(QStringLiteral("access"), refresh({})); }
    Q_INVOKABLE void checkAgain();
    Q_INVOKABLE void refreshApps() { m_work.restart(QStringLiteral("apps"), listApps()); }
    /// Takes an index into `appNames`.
    Q_INVOKABLE void choose(int index);
    Q_INVOKABLE void share();

signals:
    void changed();
    void appsChanged();

private:
    void followAccess();
    Task<> refresh(QString sentenceIfBlocked);
    Task<> listApps();
    Task<> openWindowOf(RunningApp app);

    Core &m_core;
    ComputerPermissions &m_permissions;
    WindowSharing &m_sharing;
    bool m_isOpen = false;
    QList<RunningApp> m_apps;
    std::unique_ptr<ComputerWindow> m_target;
    QString m_issue;
    Scope m_work;
};
