#include "workspace/computer/WindowPicker.h"

#include "engine/computer/ShareableApps.h"
#include "engine/computer/SharedWindow.h"
#include "workspace/computer/ComputerPermissions.h"
#include "workspace/computer/WindowSharing.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

WindowPicker::WindowPicker(Core &core, ComputerPermissions &permissions, WindowSharing &sharing)
    : m_core(core)
    , m_permissions(permissions)
    , m_sharing(sharing)
    , m_work(core.window)
{
    connect(&core.turn, &Turn::statusChanged, this, &WindowPicker::changed);
    connect(&permissions, &ComputerPermissions::changed, this, &WindowPicker::followAccess);
}

void WindowPicker::setOpen(bool isOpen)
{
    m_isOpen = isOpen;
    m_work.stop();
    m_target.reset();
    m_issue.clear();
    emit changed();
    if (isOpen)
        refreshAccess();
}

QStringList WindowPicker::appNames() const
{
    QStringList names;
    for (const RunningApp &app : m_apps)
        names += app.name.isEmpty() ? u"Application"_s : app.name;
    return names;
}

bool WindowPicker::canShare() const
{
    return m_target && !m_core.turn.isRunning();
}

void WindowPicker::checkAgain()
{
    m_work.restart(u"access"_s, refresh(u"The system still hasn’t granted access to this copy."_s));
}

void WindowPicker::followAccess()
{
    if (!m_permissions.accessibility())
        m_target.reset();
    m_issue.clear();
    emit changed();
}

Task<> WindowPicker::refresh(QString sentenceIfBlocked)
{
    co_await m_permissions.test();
    if (!m_permissions.accessibility()) {
        m_issue = sentenceIfBlocked;
        emit changed();
    }
    refreshApps();
}

Task<> WindowPicker::listApps()
{
    m_apps = co_await ShareableApps::running();
    emit appsChanged();
}

void WindowPicker::choose(int index)
{
    if (index >= 0 && index < m_apps.size())
        m_work.restart(u"window"_s, openWindowOf(m_apps[index]));
}

Task<> WindowPicker::openWindowOf(RunningApp app)
{
    m_target.reset();
    m_issue.clear();
    emit changed();
    try {
        m_target = co_await SharedWindow::open(app);
    } catch (const Problem &problem) {
        m_issue = problem.sentence();
    }
    emit changed();
}

void WindowPicker::share()
{
    if (!canShare())
        return;
    m_sharing.share(std::move(m_target));
    setOpen(false);
}
