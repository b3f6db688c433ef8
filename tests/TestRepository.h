#pragma once

#include "tests/TestFolder.h"

#include <QProcess>

/// While it lives, HOME and XDG_CONFIG_HOME name a new folder, whose settings of git hold an identity and no more.
class GitHome : public TestFolder
{
public:
    GitHome()
    {
        write(".gitconfig", "[user]\nname = Ada\nemail = ada@example.invalid\n[init]\ndefaultBranch = main\n");
        qputenv("HOME", path().toUtf8());
        qputenv("XDG_CONFIG_HOME", path("config").toUtf8());
    }
    ~GitHome()
    {
        qputenv("HOME", m_home);
        qputenv("XDG_CONFIG_HOME", m_config);
    }

private:
    const QByteArray m_home = qgetenv("HOME");
    const QByteArray m_config = qgetenv("XDG_CONFIG_HOME");
};

/// A folder in which a test does what a user does in a terminal. Make a GitHome first.
class TestRepository : public TestFolder
{
public:
    // Qt can't remove a name that is not UTF-8.
    ~TestRepository() { QProcess::execute("rm", {"-rf", path()}); }

    /// The script must succeed. Gives its output without the white space around it.
    QByteArray sh(const QString &script) const
    {
        QProcess shell;
        shell.setWorkingDirectory(path());
        shell.start("bash", {"-ec", script});
        shell.waitForFinished(-1);
        if (shell.exitCode() != 0)
            qFatal("%s: %s", qPrintable(script), shell.readAllStandardError().constData());
        return shell.readAllStandardOutput().trimmed();
    }

    /// Makes it a repository whose first commit holds a.txt.
    void begin() const { sh("git init -q; echo one > a.txt; git add a.txt; git commit -qm First"); }
    /// Makes the other folder a bare repository, and connects it under that name.
    void connect(const TestFolder &bare, const QString &name = "origin") const
    {
        sh(QString("git init -q --bare '%1'; git remote add %2 '%1'").arg(bare.path(), name));
    }
};
