#include "tests/DesktopUser.h"
#include "tests/platform/SandboxUser.h"
#include "tests/TestDesktop.h"

/// The program as ./run starts it, with a keyring, the agent in its sandbox and the practice model, used with mouse and
/// keys by somebody who sees it for the first time. The steps are one day. tools/tour saves a picture of each.
class DayTest : public QObject
{
    Q_OBJECT

    using Step = std::function<void()>;

    TestDesktop m_desktop{"1440x850"};
    const QString m_home = m_desktop.home.path("ada");
    const QString m_log = m_desktop.home.path("log");
    DesktopUser m_user;
    std::optional<DesktopProgram> m_program;
    int m_pictureCount = 0;
    bool m_hasFailed = false;

    void start()
    {
        m_program.emplace(
            QT_TESTCASE_SOURCEDIR "/../local/start", QStringList{QT_TESTCASE_BUILDDIR "/src/app/brindlark"}, m_log);
    }

    void quit()
    {
        m_user.press("ctrl+q");
        if (!m_program->waitForFinished(60'000) || m_program->exitCode() != 0)
            throw Problem("The program does not quit as it should.");
        if (const QByteArray warnings = m_desktop.home.read("log"); !warnings.isEmpty())
            throw Problem(warnings);
    }

    QByteArray git(const QStringList &arguments)
    {
        QProcess git;
        git.start("git", QStringList{"-C", m_home + "/Park"} + arguments);
        if (!git.waitForFinished() || git.exitCode() != 0)
            throw Problem(QString::fromUtf8(git.readAllStandardError()));
        return git.readAllStandardOutput().trimmed();
    }

private slots:
    void initTestCase()
    {
        const QByteArray refusal = SandboxUser().refusal();
        if (!refusal.isEmpty())
            QSKIP(refusal);
        // Locked, it would ask for its password in a window that takes all keys. It ends with the session's bus.
        const QString unlock = "printf password | gnome-keyring-daemon --unlock --components=secrets >/dev/null";
        QCOMPARE(QProcess::execute("sh", {"-c", unlock}), 0);
        TestDesktop::turnOnAccessibility();
        // As somebody's home is, with nothing of the desktop to be seen.
        qputenv("HOME", m_home.toUtf8());
        for (const char *name : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
            qunsetenv(name);
        // The desktop of whoever runs this test may have dialogs of its own.
        qputenv("XDG_CURRENT_DESKTOP", "openbox");
        qunsetenv("QT_QPA_PLATFORMTHEME");
        if (getuid() == 0)
            qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
        qputenv("ASAN_OPTIONS", "detect_leaks=0");
        // Qt 6.8 warns when a screen reader, as we are here, asks for a control that has just gone.
        qputenv("QT_LOGGING_RULES", "qt.accessibility.atspi.warning=false");

        m_desktop.home.write("ada/Park/README.md", "# The park behind our house\n");
        git({"init", "--quiet", "--initial-branch=main"});
        git({"add", "--all"});
        git({"-c", "user.name=Ada", "-c", "user.email=ada@example.org", "commit", "--quiet", "--message=Begin"});
        git({"init", "--quiet", "--bare", m_desktop.home.path("Park.git")});
        git({"remote", "add", "origin", m_desktop.home.path("Park.git")});
    }

    void init()
    {
        if (m_hasFailed)
            QSKIP("An earlier step has failed.");
    }
    void cleanup()
    {
        const QString folder = qEnvironmentVariable("TOUR");
        if (QTest::currentTestFailed()) {
            m_hasFailed = true;
            const QString path = QCoreApplication::applicationDirPath() + "/DayTest.png";
            DesktopUser::picture().save(path);
            qInfo() << "The screen is in" << path;
        } else if (!folder.isEmpty() && !m_hasFailed && m_program->state() == QProcess::Running) {
            const QString name = QString("%1 %2.png").arg(++m_pictureCount, 2, 10, QChar('0'));
            DesktopUser::picture().save(folder + '/' + name.arg(QTest::currentDataTag()));
        }
    }

    void aDay_data()
    {
        QTest::addColumn<Step>("step");
        const auto step = [](const char *name, const Step &action) { QTest::newRow(name) << action; };

        step("start", [this] {
            start();
            m_user.see("What should we build?");
        });
        step("choose a project", [this] {
            m_user.press("ctrl+o");
            m_user.click("Park");
            m_user.see("Open folder");
        });
        step("ask for a page", [this] {
            m_user.click("Open folder");
            m_user.see("What should we build in Park?");
            m_user.click("Work with Brindlark");
            m_user.type("Make a small page about owls");
            m_user.press("Return");
            m_user.see("Allow this file change?");
        });
        step("approve it and see it", [this] {
            m_user.answer("Allow once");
            m_user.see("I wrote a small page about owls*");
            m_user.see("Owls");
            m_user.seeColor("#222233");
        });
        step("ask for a change", [this] {
            m_user.click("Restore chat width");
            m_user.click("Work with Brindlark");
            m_user.type("Change \"Owls\" to \"Night owls\" in index.html");
            m_user.press("Return");
            m_user.see("Allow this file change?");
        });
        step("look at the changes", [this] {
            m_user.answer("Allow once");
            m_user.see("Night owls");
            m_user.press("ctrl+alt+i");
            m_user.click("Park · main");
            m_user.click("index.html");
            m_user.see("Show or hide changed files");
        });
        step("commit", [this] {
            m_user.press("ctrl+shift+g");
            m_user.click("Author name");
            m_user.type("Ada");
            m_user.press("Tab");
            m_user.type("ada@example.org");
            m_user.click("Save for this repository");
            m_user.click("Stage all");
            m_user.see("Commit 1 staged");
            m_user.click("Commit message");
            m_user.type("Add a page about owls");
            m_user.press("ctrl+Return");
            m_user.see("Committed locally");
        });
        step("push", [this] {
            m_user.click("Push…");
            m_user.see("Push main?");
            m_user.press("Return");
            m_user.see("Push complete");
            QCOMPARE(git({"--git-dir=../../Park.git", "log", "-1", "--format=%an: %s", "main"}),
                "Ada: Add a page about owls");
        });
        step("schedule a task", [this] {
            m_user.press("Escape");
            m_user.click("Automations");
            m_user.click("Add automation");
            m_user.click("Instructions");
            m_user.type("Look at this project");
            m_user.click("Create");
            m_user.see("Look at this project");
        });
        step("ask the general chat", [this] {
            m_user.click("Chat");
            m_user.click("Ask Brindlark");
            m_user.type("What is a barn owl?");
            m_user.press("Return");
            m_user.see("I am the practice model*");
        });
        step("quit, start again and find it all", [this] {
            quit();
            start();
            m_user.see("In index.html “Owls” is now “Night owls”.");
            m_user.click("Automations");
            m_user.see("Look at this project");
            m_user.click("Chat");
            m_user.click("What is a barn owl?");
            m_user.see("I am the practice model*");
            m_user.click("Code");
            m_user.click("Make a small page about owls");
            m_user.click("Night owls");
            m_user.seeColor("#222233");
        });
        step("quit", [this] { quit(); });
    }
    void aDay()
    {
        QFETCH(Step, step);
        try {
            step();
        } catch (const Problem &problem) {
            QFAIL(problem.what());
        }
    }
};

int main(int count, char **words)
{
    return runSandboxTest<DayTest>(count, words);
}
#include "DayTest.moc"
