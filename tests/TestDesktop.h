#pragma once

#include "platform/apps/AccessibilityBus.h"
#include "platform/apps/RunningApp.h"
#include "platform/apps/XDisplay.h"
#include "tests/TestFolder.h"

#include <QProcess>
#include <QTest>

#include <csignal>
#include <sys/prctl.h>

/// A program that runs on the TestDesktop for as long as this lives.
class DesktopProgram : public QProcess
{
public:
    /// What the program says of failures goes into the file `log`.
    explicit DesktopProgram(
        const QString &program, const QStringList &arguments = {}, const QString &log = nullDevice())
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("QT_QPA_PLATFORM", "xcb");
        setProcessEnvironment(environment);
        setStandardErrorFile(log, Append);
        // Also when the test crashes.
        setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGTERM); });
        start(program, arguments);
    }
    ~DesktopProgram() override
    {
        // So that the X server removes its lock file. Only SIGKILL ends a program that has been stopped.
        terminate();
        if (!waitForFinished(1'000))
            close();
    }

    int pid() const { return int(processId()); }
    QByteArray nextLine()
    {
        while (!canReadLine()) {
            if (!waitForReadyRead())
                qFatal("%s does not answer.", qPrintable(program()));
        }
        return readLine().chopped(1);
    }
};

/// The same, once its window has the focus.
class DesktopApp : public DesktopProgram
{
public:
    explicit DesktopApp(const QString &program, const QStringList &arguments = {}) : DesktopProgram(program, arguments)
    {
        XDisplay display;
        const auto isInFront = [&] {
            return display.frontWindowOf(pid()) && display.activate(pid()) &&
                   display.processOf(display.focus()) == pid();
        };
        if (!QTest::qWaitFor(isInFront, 30'000))
            qFatal("%s shows no window.", qPrintable(program));
    }

    /// Waits until it has shown itself to the accessibility service.
    RunningApp app() const
    {
        std::ignore = QTest::qWaitFor([this] { return AccessibilityBus().application(pid()).has_value(); }, 30'000);
        const QList<RunningApp> apps = RunningApp::all();
        return *std::ranges::find(apps, pid(), &RunningApp::pid);
    }
    QRect bounds() const { return XDisplay().frontWindowOf(pid())->bounds; }
};

/// tests/engine/computer/peerWindow.cpp, which lists the commands.
class PeerWindow : public DesktopApp
{
public:
    explicit PeerWindow(const QStringList &arguments = {})
        : DesktopApp(QT_TESTCASE_BUILDDIR "/tests/peerWindow", arguments)
    {
    }

    QString ask(const QByteArray &command)
    {
        write(command + '\n');
        return nextLine();
    }
};

/// A screen with a window manager, a session bus and an empty home. The environment names them from now on, and Qt
/// connects to the session bus only once: so a test program has one of these, and makes it first.
class TestDesktop
{
public:
    const TestFolder home;

    explicit TestDesktop(const QByteArray &screenSize = "1280x900")
    {
        for (const char *name : {"HOME", "XDG_RUNTIME_DIR", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
            qputenv(name, home.path().toUtf8());
        for (const char *name : {"WAYLAND_DISPLAY", "AT_SPI_BUS_ADDRESS"})
            qunsetenv(name);
        qputenv("GSETTINGS_BACKEND", "memory");
        qputenv("GSK_RENDERER", "cairo");
        qputenv("GTK_USE_PORTAL", "0");
        m_screen.emplace("Xvfb", QStringList{"-noreset", "-displayfd", "1", "-screen", "0", screenSize + "x24"});
        qputenv("DISPLAY", ':' + m_screen->nextLine());
        m_bus.emplace("dbus-daemon", QStringList{"--session", "--nofork", "--print-address"});
        qputenv("DBUS_SESSION_BUS_ADDRESS", m_bus->nextLine());
        m_manager.emplace("openbox", QStringList{"--sm-disable", "--startup", "echo ready"});
        m_manager->nextLine();
    }

    static void turnOnAccessibility()
    {
        const auto turnOn = [] {
            AccessibilityBus::enable();
            return AccessibilityBus().isEnabled();
        };
        if (!QTest::qWaitFor(turnOn, 30'000))
            qFatal("The accessibility service does not start.");
    }

private:
    std::optional<DesktopProgram> m_screen;
    std::optional<DesktopProgram> m_bus;
    std::optional<DesktopProgram> m_manager;
};
