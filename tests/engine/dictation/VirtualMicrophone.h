/*
 * Runs a private pulseaudio and drives it with pactl and paplay. The constructor returns once the
 * server's socket exists. plugIn() then adds a source made from the monitor of the null sink, and
 * play() sends a recording to that sink. A recording is heard only by a program that already has
 * the source open, which isOpen() tells, so wait for that before playing.
 */
#pragma once

#include "tests/TestFolder.h"

#include <QProcess>
#include <QStandardPaths>
#include <QTest>

/// A sound server without a sound card, which the programs started from now on talk to. What its loudspeaker plays is
/// what its microphone hears.
class VirtualMicrophone
{
public:
    static bool isPossible() { return !QStandardPaths::findExecutable("pulseaudio").isEmpty(); }

    VirtualMicrophone()
    {
        const QString socket = m_folder.path("socket");
        qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        // The server looks for its settings and keeps its files in the temporary folder, not among
        // those of the user.
        for (const char *name : {"HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
            environment.insert(name, m_folder.path());
        m_server.setProcessEnvironment(environment);
        // With -n the default script is left out, so the server starts with just the two modules
        // named here.
        m_server.start("pulseaudio", {"-n", "--daemonize=no", "--exit-idle-time=-1", "--disable-shm", "-L",
                                         "module-null-sink sink_name=loudspeaker norewinds=1", "-L",
                                         "module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        if (!QTest::qWaitFor([&] { return QFile::exists(socket); }, 30'000))
            qFatal("The sound server did not start: %s", m_server.readAllStandardError().constData());
    }
    ~VirtualMicrophone()
    {
        m_server.kill();
        m_server.waitForFinished();
    }

    void plugIn()
    {
        ask("pactl", {"load-module", "module-remap-source", "master=loudspeaker.monitor", "source_name=microphone"});
        ask("pactl", {"set-default-source", "microphone"});
    }
    void unplug() { ask("pactl", {"unload-module", "module-remap-source"}); }
    bool isOpen() { return ask("pactl", {"list", "source-outputs"}).contains("application.name = \"Brindlark\""); }

    /// Returns when it has been played.
    void play(const QString &recording)
    {
        ask("paplay", {"-d", "loudspeaker", "--raw", "--rate=16000", "--channels=1", "--format=s16le", recording});
    }

private:
    // qWaitFor() keeps handling events, so a dictation in this process goes on meanwhile. A
    // failure ends the whole test program.
    static QByteArray ask(const QString &program, const QStringList &arguments)
    {
        QProcess client;
        client.start(program, arguments);
        if (!QTest::qWaitFor([&] { return client.state() == QProcess::NotRunning; }, 30'000) || client.exitCode() != 0)
            qFatal("%s failed: %s", qPrintable(program), client.readAllStandardError().constData());
        return client.readAllStandardOutput();
    }

    // Declared first, so the folder outlives the server that has its socket in it.
    TestFolder m_folder;
    QProcess m_server;
};
