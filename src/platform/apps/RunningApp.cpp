#include "platform/apps/RunningApp.h"

#include "base/Cell.h"
#include "base/Characters.h"
#include "platform/apps/AccessibilityBus.h"
#include "platform/apps/XDisplay.h"

#include <QCoreApplication>
#include <QDir>

#include <array>

#include <unistd.h>

using namespace Qt::StringLiterals;

// Empty once the process has ended, and for most processes of other users.
static QString programOf(int pid)
{
    QString name = QFileInfo(QFile::symLinkTarget(u"/proc/%1/exe"_s.arg(pid))).fileName();
    return name.remove(" (deleted)"_L1);
}

// The most telling name of each app comes first.
static QList<RunningApp> appsWithWindows()
{
    QList<RunningApp> apps;
    if (XDisplay display; display.isOpen()) {
        // A panel can start any command, and shows normal windows for that, too.
        const QSet<int> desktop = display.desktopProcesses();
        for (const XDisplay::Window &window : display.windows()) {
            if (desktop.contains(window.pid))
                continue;
            auto app = std::ranges::find(apps, window.pid, &RunningApp::pid);
            if (app == apps.end())
                app = apps.insert(app, RunningApp{window.pid});
            app->windowClasses += window.classes;
        }
        return apps;
    }
    AccessibilityBus bus;
    for (const auto &[pid, application] : bus.applications()) {
        const std::optional<AccessibleDetails> details = pid == getpid() ? std::nullopt : bus.details(application);
        if (details && !details->name.isEmpty() && !bus.children(application, 1).isEmpty())
            apps += RunningApp{.pid = pid, .windowClasses = {details->name}};
    }
    return apps;
}

// The most telling one first.
static constexpr std::array<QString (*)(const DesktopEntry &), 3> windowNames{
    [](const DesktopEntry &entry) { return entry.id; },
    [](const DesktopEntry &entry) { return entry.windowClass; },
    [](const DesktopEntry &entry) { return entry.id.section(u'.', -1); },
};

bool RunningApp::isOf(const DesktopEntry &entry) const
{
    return identifier == entry.id || std::ranges::any_of(windowNames, [&](const auto nameOf) {
        return windowClasses.contains(nameOf(entry), Qt::CaseInsensitive);
    });
}

static std::optional<DesktopEntry> entryOf(const RunningApp &app, const QList<DesktopEntry> &entries)
{
    for (const auto nameOf : windowNames) {
        for (const DesktopEntry &entry : entries) {
            if (app.windowClasses.contains(nameOf(entry), Qt::CaseInsensitive))
                return entry;
        }
    }
    // The settings of Xfce and MATE have another name than their entries. An interpreter is no app: its own entry opens
    // a terminal, and all others name a script.
    const auto starts = [&app](const DesktopEntry &entry) {
        return entry.command.size() == 1 && !entry.runsInTerminal &&
               QFileInfo(entry.command.first()).fileName() == app.program;
    };
    const auto entry = std::ranges::find_if(entries, starts);
    return entry == entries.end() ? std::nullopt : std::optional(*entry);
}

// Also false for a process that the user may not look into, because it has more rights or keeps secrets.
static bool isOurs(int pid)
{
    return QFileInfo(u"/proc/%1"_s.arg(pid)).ownerId() == getuid();
}

// A window can call itself anything, and this stands on the cards that the user answers.
static QString nameOnCard(const QString &name)
{
    return Characters::first(80, nameOnOneLine(name));
}

QList<RunningApp> RunningApp::all()
{
    QList<RunningApp> apps = appsWithWindows();
    apps.removeIf([](const RunningApp &app) { return app.pid == getpid() || !isOurs(app.pid); });
    std::ranges::sort(apps, {}, &RunningApp::pid);
    const QList<DesktopEntry> entries = DesktopEntry::all();
    for (RunningApp &app : apps) {
        app.program = programOf(app.pid);
        app.entry = entryOf(app, entries);
        app.identifier = app.entry ? app.entry->id : nameOnCard(app.windowClasses.value(0));
        app.name = app.entry ? nameOnCard(app.entry->name) : app.identifier;
    }
    return apps;
}

bool RunningApp::isAlive(int pid)
{
    QFile status(u"/proc/%1/status"_s.arg(pid));
    return status.open(QFile::ReadOnly) && !status.readAll().contains("\nState:\tZ");
}

bool RunningApp::isOurProgramRunningTwice()
{
    const QString ours = programOf(getpid());
    return std::ranges::any_of(
        QDir(u"/proc"_s).entryInfoList({u"[0-9]*"_s}, QDir::Dirs), [&](const QFileInfo &process) {
            const int pid = process.fileName().toInt();
            return pid != getpid() && isOurs(pid) && programOf(pid) == ours;
        });
}
