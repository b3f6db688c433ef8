#pragma once

#include "base/Scope.h"
#include "engine/computer/DesktopPermission.h"

#include <QObject>
#include <qqmlintegration.h>
#include <QUrl>

#include <functional>

struct Core;

/// What the desktop allows of computer use, and the sheet that tells the user when it stops the agent.
class ComputerPermissions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    /// False until the desktop has first answered.
    Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)
    Q_PROPERTY(bool accessibility READ accessibility NOTIFY changed)
    /// Each has `title`, `isAllowed`, `isBlamed` and `canTurnOn`.
    Q_PROPERTY(QVariantList rows READ rows NOTIFY changed)
    /// Why the sheet has opened. When the user has asked for it: what can never be allowed here.
    Q_PROPERTY(QString reason READ reason NOTIFY changed)
    Q_PROPERTY(bool hasOtherCopy READ hasOtherCopy NOTIFY changed)
    Q_PROPERTY(QString identity READ identity CONSTANT)
    Q_PROPERTY(QUrl programFile READ programFile CONSTANT)

public:
    explicit ComputerPermissions(Core &core);

    bool isKnown() const { return m_access.has_value(); }
    bool accessibility() const { return m_access && m_access->accessibility; }
    QVariantList rows() const;
    QString reason() const;
    bool hasOtherCopy() const { return m_hasOtherCopy; }
    static QString identity();
    static QUrl programFile();

    Q_INVOKABLE void show() { open(std::nullopt); }
    Q_INVOKABLE void refresh() { m_work.restart(QStringLiteral("test"), test()); }
    Q_INVOKABLE void turnOnAccessibility() { m_work.start(turnOn()); }
    Task<> test();

    /// Passes on what the work gives or throws. A DesktopPermission also opens the sheet, if the call is still valid.
    template <class T>
    Task<T> withPermissionPrompt(std::function<bool()> valid, Task<T> work)
    {
        try {
            co_return co_await work;
        } catch (const DesktopPermission &refusal) {
            if (valid())
                prompt(refusal.kind);
            throw;
        }
    }

signals:
    void changed();

private:
    void open(std::optional<DesktopPermission::Kind> blocked);
    void prompt(DesktopPermission::Kind blocked);
    Task<> turnOn();

    Core &m_core;
    std::optional<DesktopPermissions> m_access;
    std::optional<DesktopPermission::Kind> m_blockedPermission;
    bool m_hasOtherCopy = false;
    Scope m_work;
};
