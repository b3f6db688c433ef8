#include "workspace/computer/ComputerPermissions.h"

#include "base/inBackground.h"
#include "platform/apps/AccessibilityBus.h"
#include "platform/apps/RunningApp.h"
#include "workspace/core/Core.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

ComputerPermissions::ComputerPermissions(Core &core) : m_core(core), m_work(core.window) {}

QVariantList ComputerPermissions::rows() const
{
    using enum DesktopPermission::Kind;
    const auto row = [this](DesktopPermission::Kind kind, bool isAllowed) {
        return QVariantMap{{u"title"_s, DesktopPermission::titleOf(kind)}, {u"isAllowed"_s, isAllowed},
            {u"isBlamed"_s, kind == m_blockedPermission}, {u"canTurnOn"_s, !isAllowed && kind == controls}};
    };
    const DesktopPermissions access = m_access.value_or(DesktopPermissions());
    return {row(input, access.input), row(screen, access.screen), row(controls, access.accessibility)};
}

QString ComputerPermissions::reason() const
{
    const bool hasX11 = !m_access || (m_access->input && m_access->screen);
    if (!m_blockedPermission)
        return hasX11 ? QString() : u"Clicks, keys and pictures of other apps need an X11 session."_s;
    return DesktopPermission::refusalOf(*m_blockedPermission) +
           (m_blockedPermission == DesktopPermission::Kind::controls
                   ? u" Allow access in Settings, then ask Brindlark to try again."_s
                   : u" This needs an X11 session."_s);
}

QString ComputerPermissions::identity()
{
    const QString version = QCoreApplication::applicationVersion();
    return u"Brindlark · Build %1"_s.arg(version.isEmpty() ? u"unknown"_s : version);
}

QUrl ComputerPermissions::programFile()
{
    return QUrl::fromLocalFile(QCoreApplication::applicationFilePath());
}

Task<> ComputerPermissions::test()
{
    const DesktopPermissions access = co_await inBackground(&DesktopPermissions::test);
    m_hasOtherCopy = co_await inBackground(&RunningApp::isOurProgramRunningTwice);
    m_access = access;
    emit changed();
}

Task<> ComputerPermissions::turnOn()
{
    co_await inBackground(&AccessibilityBus::enable);
    refresh();
}

void ComputerPermissions::open(std::optional<DesktopPermission::Kind> blocked)
{
    m_blockedPermission = blocked;
    emit changed();
    m_core.window.setShowComputerPermissions(true);
    refresh();
}

void ComputerPermissions::prompt(DesktopPermission::Kind blocked)
{
    if (m_core.window.showComputerPermissions())
        return;
    open(blocked);
    m_core.window.comeForward();
}
