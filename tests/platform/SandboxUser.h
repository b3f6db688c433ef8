#pragma once

#include "platform/Resources.h"
#include "platform/Sandbox.h"
#include <QTest>

#include <QDir>
#include <QSignalSpy>
#include <QTemporaryDir>

#include <mutex>
#include <unistd.h>

/// What a process has written so far. The thread that reads it may outlive the test.
class Output
{
public:
    ChildProcess::Reader reader() const
    {
        return [text = m_text](const QByteArray &bytes) {
            const std::lock_guard lock(text->mutex);
            text->bytes += bytes;
        };
    }
    QByteArray text() const
    {
        const std::lock_guard lock(m_text->mutex);
        return m_text->bytes;
    }

private:
    struct Text
    {
        std::mutex mutex;
        QByteArray bytes;
    };
    std::shared_ptr<Text> m_text = std::make_shared<Text>();
};

inline ProgramEnd endOf(ChildProcess &process)
{
    QSignalSpy spy(&process, &ChildProcess::ended);
    return spy.wait(10'000) ? spy[0][0].value<ProgramEnd>() : ProgramEnd{};
}

/// Somebody with a project and a scratch folder. Root can also play an ordinary user.
class SandboxUser
{
public:
    enum Person { Ourselves, OrdinaryUser };

    /// Only root can play somebody else.
    explicit SandboxUser(Person person = Ourselves) : m_person(getuid() == 0 ? person : Ourselves)
    {
        // Where an ordinary user can come, and run the programs.
        QFile::setPermissions(m_folder.path(), QFile::Permissions(0x7755));
        QDir(m_folder.path()).mkpath("programs/sandbox");
        QFile::copy(Resources::helper("sandbox/brindlark-sandbox"), launcher());
        QFile::copy(QCoreApplication::applicationDirPath() + "/sandboxProbe", m_folder.filePath("programs/probe"));
        QDir(m_folder.path()).mkpath("home");
        if (m_person == OrdinaryUser) [[maybe_unused]]
            const int owned = chown(QFile::encodeName(m_folder.filePath("home")), user, user);
        run("mkdir -p project morvik-scratch/home");
    }

    QString home() const { return m_folder.filePath("home"); }
    QString project() const { return m_folder.filePath("home/project"); }
    QString scratch() const { return m_folder.filePath("home/morvik-scratch"); }
    QByteArray probe() const { return m_folder.filePath("programs/probe").toUtf8() + ' '; }
    Sandbox::Places places() const
    {
        return {project(), scratch(), {m_folder.filePath("programs")}, true, scratch() + "/home"};
    }

    /// The program as this person starts it.
    Program own(Program program) const
    {
        // Only this copy of the launcher can be read by everybody.
        if (program.path == QFile::encodeName(Resources::helper("sandbox/brindlark-sandbox")))
            program.path = QFile::encodeName(launcher());
        if (m_person == Ourselves)
            return program;
        const QByteArray id = QByteArray::number(user);
        program.arguments =
            QList<QByteArray>{"--reuid=" + id, "--regid=" + id, "--clear-groups", program.path} + program.arguments;
        program.path = "/usr/bin/setpriv";
        return program;
    }
    Program script(const QByteArray &text) const
    {
        return {"/bin/sh", {"-c", text},
            {"PATH=/usr/bin:/bin", "HOME=" + scratch().toUtf8(), "OPENCODE_SERVER_PASSWORD=word",
                "OPENCODE_CONFIG_CONTENT={}"},
            m_folder.filePath("home").toUtf8()};
    }
    /// In the project, where a program that has commands of its own doesn't start.
    Program walled(const QByteArray &text) const
    {
        return own(Sandbox::walled(script("cd " + project().toUtf8() + "; " + text), places()));
    }
    Program open(const QByteArray &text) const { return own(Sandbox::open(script(text), scratch())); }

    /// Runs a script in the home folder, without any sandbox, and gives what it says.
    QByteArray run(const QByteArray &text) const
    {
        const Output output;
        ChildProcess process(own(script(text)), output.reader(), output.reader());
        endOf(process);
        return output.text();
    }
    /// Why this person can't have walls. Empty when all is well.
    QByteArray refusal() const
    {
        const Output output;
        ChildProcess process(own({QFile::encodeName(launcher()), {"check"}}), {}, output.reader());
        return endOf(process).isSuccess() ? QByteArray() : "No sandbox: " + output.text();
    }
    /// As when a new version is installed.
    void replaceLauncher() const
    {
        QFile::remove(launcher());
        QFile::copy(Resources::helper("sandbox/brindlark-sandbox"), launcher());
    }

private:
    static constexpr unsigned user = 12345;

    QString launcher() const { return m_folder.filePath("programs/sandbox/brindlark-sandbox"); }

    QTemporaryDir m_folder;
    Person m_person;
};

/// A shell in the sandbox that runs one script after the other. With "$SHELL -c bash" it is a command of the sandboxed
/// program.
class WalledShell
{
public:
    explicit WalledShell(const SandboxUser &user, const QByteArray &shell = "/bin/sh")
        : m_process(user.walled("exec " + shell + " 2>&1"), m_output.reader())
    {
    }

    /// Gives the exit status, or -1 when the shell does not answer.
    int run(const QByteArray &script)
    {
        const qsizetype begin = m_output.text().size();
        m_process.write("(" + script + "\n) </dev/null; echo \"status $?;\"\n");
        if (!QTest::qWaitFor([&] { return m_output.text().sliced(begin).endsWith(";\n"); }, 10'000))
            return -1;
        m_said = m_output.text().sliced(begin).chopped(2);
        return m_said.sliced(m_said.lastIndexOf(' ')).toInt();
    }
    /// What the last script has written.
    const QByteArray &said() const { return m_said; }
    ChildProcess &process() { return m_process; }

private:
    Output m_output;
    QByteArray m_said;
    ChildProcess m_process;
};

/// Runs the test's functions. When somebody is refused a sandbox it returns what makes ctest list the test as skipped,
/// because it must not look like a success.
template <class Test>
int runSandboxTest(int count, char **words)
{
    const QCoreApplication application(count, words);
    // Asked first, because a test may choose a folder for temporary files that an ordinary user can't enter.
    const bool isRefused = !SandboxUser(SandboxUser::Ourselves).refusal().isEmpty() ||
                           (getuid() == 0 && !SandboxUser(SandboxUser::OrdinaryUser).refusal().isEmpty());
    Test test;
    const int failures = QTest::qExec(&test, count, words);
    return failures == 0 && isRefused ? 77 : failures;
}
