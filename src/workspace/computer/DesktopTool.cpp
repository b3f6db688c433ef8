#include "workspace/computer/DesktopTool.h"

#include "base/inBackground.h"
#include "engine/computer/DesktopAction.h"
#include "engine/computer/ShareableApps.h"
#include "workspace/computer/ComputerPermissions.h"
#include "workspace/core/Core.h"
#include "workspace/tools/TurnTools.h"

#include <QJsonDocument>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

DesktopTool::DesktopTool(Core &core, TurnTools &tools, ComputerPermissions &permissions) : m_core(core)
{
    tools.add(u"desktop"_s, [this, &permissions](const ToolCall &call) {
        return permissions.withPermissionPrompt(call.valid, desktop(call));
    });
    QObject::connect(&core.turn, &Turn::statusChanged, &m_strayClicks, [this] {
        if (!m_core.turn.isRunning())
            m_strayClicks.forget();
    });
}

static Task<QString> launchApp(ToolCall call)
{
    const std::optional<DesktopEntry> entry = co_await ShareableApps::installed(call.text(u"bundle"));
    if (!entry)
        throw Problem(u"Choose an installed, shareable app by application identifier."_s);
    co_await call.askToAct(u"Launch application"_s, entry->file + u'\n' + entry->id);
    const int pid = co_await ShareableApps::launch(*entry);
    co_return u"Opened application id %1"_s.arg(pid);
}

static Task<QString> listApps(ToolCall call)
{
    const QList<RunningApp> apps = co_await ShareableApps::running();
    co_await call.askToAct(u"Share open app names with the model"_s, u"Application names and process IDs only"_s);
    QStringList lines;
    for (const RunningApp &app : apps)
        lines += QString::number(app.pid) + u' ' + (app.name.isEmpty() ? u"App"_s : app.name.simplified());
    co_return lines.join(u'\n');
}

// Gives the process, once the user has agreed.
static Task<int> approvedApp(ToolCall call)
{
    const QList<RunningApp> apps = co_await ShareableApps::running();
    const auto app = std::ranges::find(apps, call.text(u"id").toInt(), &RunningApp::pid);
    if (app == apps.end() || app->name.isEmpty())
        throw Problem(u"Choose an available app from apps."_s);

    const QString action = call.text(u"action");
    QString detail =
        app->identifier + u'\n' + QString::fromUtf8(QJsonDocument(call.arguments).toJson(QJsonDocument::Compact));
    if (action == u"screenshot")
        detail += "\nSend the front window, including any private content, to the model."_L1;
    co_await call.askToAct(u"Computer · %1 in %2"_s.arg(action, app->name), detail);
    if (!RunningApp::isAlive(app->pid))
        throw Problem(u"App closed."_s);
    co_return app->pid;
}

Task<QJsonObject> DesktopTool::desktop(ToolCall call)
{
    const QString action = call.text(u"action");
    if (action == u"launch")
        co_return NativeTools::textItem(co_await launchApp(call));
    if (action == u"apps")
        co_return NativeTools::textItem(co_await listApps(call));
    const std::optional<DesktopAction> input = DesktopAction::read(action, call.arguments);
    if (!input && action != u"focus" && action != u"screenshot")
        throw Problem(u"Unsupported desktop action."_s);

    const int pid = co_await approvedApp(call);
    if (action == u"screenshot")
        co_return co_await screenshot(call, pid);
    if (input)
        co_await send(call, *input, pid);
    else
        co_await inBackground(&DesktopAction::activate, pid);
    co_return NativeTools::textItem(input ? u"Input dispatched. Verify the result."_s : u"Requested activation."_s);
}

std::function<bool()> DesktopTool::gateFor(const ToolCall &call) const
{
    // The action may have needed no card only because of this grant.
    return [this, valid = call.valid, grant = m_core.computer.computerUseID()] {
        return valid() && m_core.computer.computerUseID() == grant;
    };
}

Task<QJsonObject> DesktopTool::screenshot(ToolCall call, int pid)
{
    const std::function<bool()> isWanted = gateFor(call);
    const DesktopAction::Screenshot shot = co_await inBackground(&DesktopAction::screenshot, pid);
    QJsonObject item = co_await inBackground(&NativeTools::imageItem, shot.picture);
    if (!isWanted() || !RunningApp::isAlive(pid))
        throw Problem(u"Sharing ended."_s);
    const QRect &bounds = shot.bounds;
    item[u"bounds"] =
        QString::asprintf("{{%d, %d}, {%d, %d}}", bounds.x(), bounds.y(), bounds.width(), bounds.height());
    co_return item;
}

Task<> DesktopTool::send(ToolCall call, DesktopAction action, int pid)
{
    if (action.symbols.isEmpty())
        m_strayClicks.expectAt(action.start, action.kind == DesktopAction::Kind::doubleClick ? 2 : 1);
    // The worker asks this before each key.
    std::stop_source stop;
    const auto stopWithTask = qScopeGuard([&stop] { stop.request_stop(); });
    const QObject watcher;
    QObject::connect(call.prompts, &ToolPrompts::situationChanged, &watcher, [&stop, isWanted = gateFor(call)] {
        if (!isWanted())
            stop.request_stop();
    });
    co_await inBackground(&DesktopAction::send, action, pid, stop.get_token());
}
