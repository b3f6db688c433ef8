/*
 * Narrows running and installed applications down to those that may be shared, and finds the
 * process behind one that is launched. `running` and `installed` apply the same rules: names must
 * pass `allowedBundle`, and a desktop entry must also not run in a terminal, start an interpreter
 * or have a refused category. `launch` takes its entry as given and compares the running
 * applications before and after the start.
 */
#include "engine/computer/ShareableApps.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "platform/apps/AccessibilityBus.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

bool ShareableApps::allowedBundle(const QString &name)
{
    // Each part is looked for anywhere in the name, so "-panel" refuses "xfce4-panel". The
    // literals are joined before the split, so each piece but the last needs its space at the end.
    // A double space would make an empty part, which every name contains, and so refuse them all.
    static const QStringList refused =
        u"terminal iterm ghostty warp-terminal xterm rxvt konsole kitty alacritty tilix putty "
        "password keychain bitwarden authenticator keepass seahorse kwallet secrets qtpass revelation "
        "systempreferences cinnamon-settings kcmshell dconf-editor tweaks securityagent polkit policykit pinentry "
        "askpass gcr- kdesu lxqt-sudo desktop-portal desktop-item-edit "
        "appfinder krunner lxqt-runner gexec gmrun kupfer synapse "
        "gnome-shell plasmashell xfdesktop mutter kwin -panel -session lxqt-leave "
        "scripteditor morvikhub brindlark"_s.split(u' ');
    // Terminals such as mlterm, whose windows don't lead to an entry, and file managers whose entry doesn't say so.
    static const QRegularExpression others(u"term\\z|\\A(caja|nemo)\\b"_s, QRegularExpression::CaseInsensitiveOption);
    return !others.match(name).hasMatch() &&
           std::ranges::none_of(refused, [&](const QString &text) { return name.contains(text, Qt::CaseInsensitive); });
}

// With a text of its own it does anything, also without a terminal. `env` can stand before it.
static bool runsAnInterpreter(const QStringList &command)
{
    static const QRegularExpression interpreter(
        u"\\A(busybox|(ba|da|z|k|mk|c|tc|fi|)sh|(python|perl|ruby|lua|php|node|nodejs|tclsh|wish)[\\d.]*)\\z"_s);
    // Skips `env`, options and assignments: "env LANG=C python3 x.py" is judged by "python3".
    const auto program = std::ranges::find_if(command, [](const QString &word) {
        return !word.startsWith(u'-') && !word.contains(u'=') && QFileInfo(word).fileName() != u"env";
    });
    return program != command.end() && interpreter.match(QFileInfo(*program).fileName()).hasMatch();
}

static bool isShareable(const DesktopEntry &entry)
{
    static const QStringList categories{u"TerminalEmulator"_s, u"FileManager"_s, u"Settings"_s, u"Security"_s};
    // The three can differ, and one refused name is enough. A missing one is empty and passes.
    const QStringList names{entry.id, entry.windowClass, QFileInfo(entry.command.value(0)).fileName()};
    return !entry.runsInTerminal && !runsAnInterpreter(entry.command) &&
           std::ranges::all_of(names, &ShareableApps::allowedBundle) &&
           std::ranges::find_first_of(entry.categories, categories) == entry.categories.end();
}

bool ShareableApps::available(const RunningApp &app)
{
    // An app without an identifier is never available. One without an entry is judged by its names
    // alone.
    const QStringList names = app.windowClasses + QStringList{app.identifier, app.program};
    return !app.identifier.isEmpty() && std::ranges::all_of(names, &allowedBundle) &&
           (!app.entry || isShareable(*app.entry));
}

Task<QList<RunningApp>> ShareableApps::running()
{
    QList<RunningApp> apps = co_await inBackground(&RunningApp::all);
    apps.removeIf(std::not_fn(&available));
    co_return apps;
}

Task<std::optional<DesktopEntry>> ShareableApps::installed(QString id)
{
    const std::optional<DesktopEntry> entry = co_await inBackground(&DesktopEntry::findInstalled, id);
    co_return entry && entry->isInMenus && !entry->command.isEmpty() && isShareable(*entry) ? entry : std::nullopt;
}

Task<int> ShareableApps::launch(DesktopEntry entry)
{
    // Noted before the start, as it later tells a new process from one that was there.
    const QList<RunningApp> before = co_await running();
    // Many look only at their start whether they shall show their controls, and so their password fields.
    co_await inBackground(&AccessibilityBus::enable);
    const int started = co_await inBackground(&DesktopEntry::launch, entry);
    for (const BootClock::time_point end = BootClock::now() + 10s; BootClock::now() < end;) {
        co_await delay(100ms);
        // A program that runs only once hands over to the process that was there, and ends.
        const bool hasHandedOver = !RunningApp::isAlive(started);
        const QList<RunningApp> apps = co_await running();
        for (const RunningApp &app : apps) {
            const bool isNew = std::ranges::find(before, app.pid, &RunningApp::pid) == before.end();
            // If 500 was there and 700 is started, 500 counts only once 700 has ended. A new
            // process of the same entry counts at once.
            if (app.pid == started || (app.isOf(entry) && (isNew || hasHandedOver)))
                co_return app.pid;
        }
    }
    co_return started;
}
