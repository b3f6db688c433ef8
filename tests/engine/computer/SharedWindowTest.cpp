/*
 * Tests how a window is shared through the accessibility service, and which apps may be offered or
 * launched for that. Shared opens the window, and its read() keeps the elements that control()
 * searches and apply() acts on, so every action depends on a preceding read. The tests change the
 * window between reading and acting to see that outdated elements are refused. Desktop entries
 * come from a temporary folder that stands in for the system's, while copies of the peer program
 * under other names play the apps to be judged.
 */
#include "engine/computer/SharedWindow.h"

#include "engine/computer/ShareableApps.h"
#include "tests/resultOf.h"
#include "tests/TestDesktop.h"

#include <QStandardPaths>

#include <fcntl.h>
#include <unistd.h>

static const QString gone = "The shared window is no longer available.";
static const QString changed = "The control changed. Inspect the window again.";

struct Shared
{
    std::unique_ptr<ComputerWindow> window;
    // Holds the result of the last read(); an older element has to be kept by the caller.
    QList<ComputerElement> elements = {};

    explicit Shared(const DesktopApp &app)
    {
        // An app shows itself to the accessibility service before its window.
        const auto isOpen = [&] {
            try {
                // Each failed attempt is swallowed and repeated for up to 30 seconds. After that
                // the run is aborted, so a constructed object always has a window.
                window = resultOf(SharedWindow::open(app.app()));
            } catch (const Problem &) {
                return false;
            }
            return true;
        };
        if (!QTest::qWaitFor(isOpen, 30'000))
            qFatal("The accessibility service shows no window.");
    }

    /// Like "Save:click".
    QStringList read()
    {
        elements = resultOf(window->read({}));
        QStringList entries;
        for (const ComputerElement &element : elements)
            entries += element.label.trimmed() + (element.action.isEmpty() ? "" : ':' + element.action);
        return entries;
    }
    ComputerElement control(const QString &label) const
    {
        // Labels repeat: "Name" is both a plain text and a field to type in. The one with an
        // action is chosen. The label is compared untrimmed, unlike in read(), so "Delete\nall"
        // needs its line break here. Without a match the result is an empty element.
        const auto found = std::ranges::find_if(elements,
            [&](const ComputerElement &element) { return element.label == label && !element.action.isEmpty(); });
        return found == elements.end() ? ComputerElement() : *found;
    }
    QString apply(const ComputerElement &element, const std::optional<QString> &text = {})
    {
        return problemOf(window->apply(element, text, {}));
    }
};

class SharedWindowTest : public QObject
{
    Q_OBJECT

    TestDesktop m_desktop;
    const TestFolder m_system;

    static void install(const TestFolder &folder, const QString &id, const QByteArray &lines)
    {
        folder.write("applications/" + id + ".desktop", "[Desktop Entry]\nType=Application\n" + lines);
    }
    void install(const QString &id, const QByteArray &lines) { install(m_system, id, lines); }

    /// Its window calls itself after the file.
    QString copyOfPeer(const QString &name)
    {
        const QString copy = m_desktop.home.path(name);
        // Copying fails if the target exists, so each name can be used once per test folder.
        if (!QFile::copy(QT_TESTCASE_BUILDDIR "/tests/peerWindow", copy))
            qFatal("No copy.");
        return copy;
    }

private slots:
    void initTestCase()
    {
        m_desktop.turnOnAccessibility();
        // The temporary folder comes first, so its entries take precedence over installed ones
        // with the same id.
        qputenv("XDG_DATA_DIRS", m_system.path().toUtf8() + ":/usr/local/share:/usr/share");
    }

    void offersOnlyHarmlessApps()
    {
        const DesktopApp terminal("xterm", {"-class", "Harmless", "-name", "harmless"});
        const DesktopApp calculator("galculator");
        // Nothing describes the first window, which is offered under its program's name. The
        // second gives "knobs" as its name and is recognised as a settings app through the entry
        // installed below.
        const PeerWindow withoutEntry, settings({"-name", "knobs"});
        const DesktopApp settingsByProgram(copyOfPeer("dials")), terminalWithoutEntry(copyOfPeer("mlterm"));
        const DesktopApp fileManager(copyOfPeer("caja")), panel(copyOfPeer("bar"), {"panel"});
        // The name holds a character that reverses the direction of writing, a line break and 200
        // letters, with which an app could disguise its line in a list.
        const DesktopApp misleading(copyOfPeer(QString("a\u202e\n") + QString(200, 'b')));
        install("org.example.Knobs", "Name=Knobs\nExec=knobs\nCategories=GTK;Settings;");
        install("desktop-settings", "Name=Dials\nExec=/usr/bin/dials %F\nCategories=GTK;Settings;");
        QStringList names;
        for (const RunningApp &app : resultOf(ShareableApps::running()))
            names += app.identifier + ' ' + app.name;
        names.sort();
        // The two special characters become visible signs, and the name is cut at 80 characters: 3
        // + 77.
        const QString oneLine = QString("a\ufffd\u21b5") + QString(77, 'b');
        QCOMPARE(names, QStringList({oneLine + ' ' + oneLine, "galculator Galculator", "peerWindow peerWindow"}));

        // These entries are each refused for a different reason, such as a terminal flag, a
        // terminal, shell or interpreter as the program, the file manager category, or being
        // hidden. "shell" shows that a leading env does not hide the program behind it, and
        // "interpreter" that a version number in the name does not either.
        install("editor", "Exec=vi\nTerminal=true");
        install("disguised", "Exec=/usr/bin/xterm -e sh");
        install("shell", "Exec=env LANG=C /bin/bash -c \"touch mark\"");
        install("interpreter", "Exec=python3.11 -c \"print()\"");
        install("files", "Exec=files\nCategories=Utility;FileManager;");
        install("part", "Exec=part --of-the-desktop\nNoDisplay=true");
        // As an editor that the agent works could have saved it.
        install(m_desktop.home, "saved", "Exec=notes");
        // A path or an empty string is no id of an entry either, even though galculator itself may
        // be shared.
        for (const char *id : {"debian-xterm", "editor", "disguised", "shell", "interpreter", "files", "part", "saved",
                 "org.example.Knobs", "/usr/bin/galculator", ""})
            QVERIFY2(!resultOf(ShareableApps::installed(id)), id);
    }

    void launchesWithoutAShellOrOurSettings()
    {
        const QString wrapper =
            m_desktop.home.write("wrapper", "#!/bin/sh\nenv > \"$1\"; galculator & echo $! > pid\n");
        QFile::setPermissions(wrapper, QFile::ReadOwner | QFile::ExeOwner);
        // In a desktop entry, %% stands for a percent sign and %U for addresses, of which there
        // are none here. The quoted part must arrive as the one argument "100% ;*", which the
        // wrapper uses as a file name; a shell would have acted on the semicolon and the star.
        install("wrapped", "Name=Wrapped\nStartupWMClass=Galculator\nExec=" + wrapper.toUtf8() + " \"100%% ;*\" %U");
        qputenv("BRINDLARK_BACKEND", "secret");
        // Makes a copy of a descriptor, numbered 200 or higher, that a child process would
        // normally inherit.
        const int inheritable = fcntl(STDIN_FILENO, F_DUPFD, 200);
        const int pid = resultOf(ShareableApps::launch(*resultOf(ShareableApps::installed("wrapped"))));
        // Looked up while the app still runs, since its entry in /proc ends with it. The checks
        // follow only after the clean-up, so a failure leaves no process behind.
        const bool hasInherited = QFile::exists(QString("/proc/%1/fd/%2").arg(pid).arg(inheritable));
        close(inheritable);
        kill(pid, SIGKILL);
        QVERIFY(!hasInherited);
        // The wrapper starts the calculator in the background, so launch() must give the process
        // that owns the window and not the one it started itself. Finding the file here also shows
        // that the wrapper ran in the home folder.
        QCOMPARE(pid, m_desktop.home.read("pid").trimmed().toInt());
        QVERIFY(m_desktop.home.read("100% ;*").contains("DISPLAY="));
        QVERIFY(!m_desktop.home.read("100% ;*").contains("secret"));
        // Removes the entries, so that later tests do not meet them.
        QDir(m_system.path("applications")).removeRecursively();
    }

    void calculates_data()
    {
        QTest::addColumn<QString>("program");
        QTest::newRow("galculator") << "galculator";
        QTest::newRow("gnome-calculator") << "gnome-calculator";
    }
    void calculates()
    {
        QFETCH(QString, program);
        if (QStandardPaths::findExecutable(program).isEmpty())
            QSKIP("It is not installed.");
        const DesktopApp calculator(program);
        Shared shared(calculator);
        const auto shows = [&](const QString &entry) {
            return QTest::qWaitFor([&] { return shared.read().contains(entry); }, 20'000);
        };
        // On Debian 12, GTK 4 says the name of a button twice.
        QVERIFY(QTest::qWaitFor([&] { return !shared.read().filter("7:click").isEmpty(); }, 20'000));
        const bool saysTwice = shared.read().contains("7 7:click");
        for (QString key : {"7", "+", "5", "="}) {
            if (saysTwice)
                key += ' ' + key;
            // The wait does more than check: its last read() supplies a fresh element for the next
            // line, as those from before the previous press are outdated. Where names are doubled,
            // "+" is searched as "+ +".
            QVERIFY2(shows(key + ":click"), qPrintable(key));
            QCOMPARE(shared.apply(shared.control(key)), "");
            // GTK 4 shows the press before it acts on it.
            QTest::qWait(400);
        }
        QVERIFY2(shows("12"), qPrintable(shared.read().join(' ')));
    }

    void withholdsSecretsAndActsOnlyOnWhatWasRead()
    {
        PeerWindow peer;
        Shared shared(peer);
        QCOMPARE(shared.window->name(), "peerWindow · Notes");
        // The list has "Word" but no "Word:type", so the second field is not offered for typing.
        // "Later" and "Pinned" appear without an action too.
        QCOMPARE(shared.read(), QStringList({"Name", "Name:type", "Word", "Save:click", "Later", "Pinned"}));
        QCOMPARE(shared.apply(shared.control("Name"), "añ漢👍🏽z"), "");
        QCOMPARE(peer.ask("fields"), "añ漢👍🏽z|");
        // An action uses up what was read: the same field needs another read() before it can be
        // used again.
        QCOMPARE(shared.apply(shared.control("Name")), changed);

        const ComputerElement earlier = shared.control("Save");
        shared.read();
        // The button itself is unchanged, but a newer read() has replaced the one this element
        // came from.
        QCOMPARE(shared.apply(earlier), changed);
        std::stop_source stop;
        stop.request_stop();
        QCOMPARE(problemOf(shared.window->apply(shared.control("Save"), {}, stop.get_token())), "Sharing stopped.");
        peer.ask("rename");
        // The label changed after the last read(), so a click would hit something other than what
        // was seen. Once it is read again under its new name, the button can be pressed.
        QCOMPARE(shared.apply(shared.control("Save")), changed);
        shared.read();
        QCOMPARE(shared.apply(shared.control("Delete\nall")), "");
        QString events;
        // Asking empties the peer's list, so the answers are added up while waiting; otherwise an
        // event could be lost between two attempts.
        QTRY_COMPARE(events += peer.ask("events"), "saved");
    }

    void endsWhenTheWindowIsNoLongerInFrontInItsApp_data()
    {
        QTest::addColumn<QString>("command");
        for (const char *command : {"minimise", "close", "second"})
            QTest::newRow(command) << command;
    }
    void endsWhenTheWindowIsNoLongerInFrontInItsApp()
    {
        QFETCH(QString, command);
        PeerWindow peer;
        // A window of another process comes to the front, yet the read below still works: what
        // counts is the order within the shared app, not on the whole desktop.
        const PeerWindow ours;
        Shared shared(peer);
        QVERIFY(shared.read().contains("Save:click"));
        peer.ask(command.toUtf8());
        const PeerWindow oursAgain;
        QTRY_COMPARE(problemOf(shared.window->read({})), gone);
    }

    void givesUpOnAnAppThatHangs()
    {
        const PeerWindow peer;
        // Taken while the app still answers, because open() is tried again below after it has been
        // stopped.
        const RunningApp app = peer.app();
        Shared shared(peer);
        kill(peer.pid(), SIGSTOP);
        QCOMPARE(problemOf(shared.window->read({})), "Open a window in that app first.");
        QCOMPARE(problemOf(SharedWindow::open(app)), "Open a window in that app first.");
    }

    void needsNoX11()
    {
        const PeerWindow peer;
        peer.app();
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto backToX11 = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
        // The variable is set after the peer has started, so it only changes how this process sees
        // the session. Reading must work regardless, unlike the clicks and keys of DesktopAction.
        QVERIFY(Shared(peer).read().contains("Save:click"));
    }
};

QTEST_GUILESS_MAIN(SharedWindowTest)
#include "SharedWindowTest.moc"
