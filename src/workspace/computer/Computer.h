#pragma once

#include "workspace/computer/ComputerPermissions.h"
#include "workspace/computer/DesktopTool.h"
#include "workspace/computer/WindowPicker.h"
#include "workspace/computer/WindowSharing.h"

/// Other programs, as far as the user allows for one message: one shared window, or all of them without asking.
class Computer : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(ComputerPermissions *permissions READ permissions CONSTANT)
    Q_PROPERTY(WindowPicker *picker READ picker CONSTANT)
    Q_PROPERTY(ComputerSession *session READ session NOTIFY sessionChanged)
    Q_PROPERTY(bool isEnabled READ isEnabled NOTIFY offersChanged)
    Q_PROPERTY(bool canEnable READ canEnable NOTIFY offersChanged)
    Q_PROPERTY(bool canShareWindow READ canShareWindow NOTIFY offersChanged)
    /// The alert is open that asks whether to enable computer use.
    Q_PROPERTY(bool isConfirming READ isConfirming NOTIFY offersChanged)

public:
    Computer(Core &core, TurnTools &tools);

    ComputerPermissions *permissions() { return &m_permissions; }
    WindowSharing &sharing() { return m_sharing; }
    WindowPicker *picker() { return &m_picker; }
    ComputerSession *session() const { return m_sharing.session(); }

    bool isEnabled() const;
    bool canEnable() const;
    bool canShareWindow() const;
    bool isConfirming() const { return !m_computerContext.isNull(); }

    Q_INVOKABLE void askToEnable();
    /// The user has agreed. That counts only for the turn of the question, which may have ended meanwhile.
    Q_INVOKABLE void enableComputerUse();
    Q_INVOKABLE void closeQuestion();
    /// Also ends the sharing of a window.
    Q_INVOKABLE void revokeComputer();

signals:
    void sessionChanged();
    void offersChanged();

private:
    Core &m_core;
    ComputerPermissions m_permissions{m_core};
    WindowSharing m_sharing{m_core, m_permissions};
    WindowPicker m_picker{m_core, m_permissions, m_sharing};
    DesktopTool m_tool;
    QUuid m_computerContext;
};
