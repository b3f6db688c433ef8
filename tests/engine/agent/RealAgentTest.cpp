#include "engine/agent/Agent.h"

#include "base/inBackground.h"
#include "platform/NetworkHttp.h"
#include "platform/Resources.h"
#include "tests/engine/agent/PracticeRelay.h"
#include "tests/platform/SandboxUser.h"
#include "tests/TestFolder.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>
#include <QThreadPool>
#include <QTimer>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// Starting the agent takes seconds, longer on a busy machine.
static constexpr int timeout = 50'000;

// The tool calls in JSON, with ' in place of ".
static QString quoted(QString calls)
{
    return calls.replace(u'\'', u'"');
}

/// The real agent in the real sandbox, with a model that does as it is told.
class RealAgentTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!QFileInfo::exists(Resources::file(u"agent/node_modules"_s)))
            QSKIP("The agent is one of the npm packages that come with the build.");
        const QByteArray refusal = SandboxUser().refusal();
        if (!refusal.isEmpty())
            QSKIP(refusal);
        qputenv("TMPDIR", m_temporary.path().toUtf8());
    }

    void worksInTheProject()
    {
        const TestFolder folder;
        folder.write("project/notes.txt", "first\nsecond\n");
        folder.write("project/src/a.txt");
        Agent agent(folder.path("project"), Access::ask, m_http);
        QStringList asked;
        QList<SavedFile> saved;
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        connect(&agent, &Agent::saved, this, [&](const SavedFile &file) { saved += file; });
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            asked += approval.details;
            agent.decide(approval, !approval.details.contains("refused"));
        });
        QSignalSpy finished(&agent, &Agent::finished);

        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'echo third >> ../notes.txt', "
                         "'workdir': 'src', 'description': 'Add'}}],"
                         "[{'tool': 'read', 'input': {'filePath': 'notes.txt'}}],"
                         "[{'tool': 'edit', 'input': {'filePath': 'notes.txt', 'oldString': 'second', "
                         "'newString': 'SECOND'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(text, "Done.");
        const QString patch = "@@ -1,3 +1,3 @@\n first\n-second\n+SECOND\n third\n";
        QCOMPARE(asked.value(0), "Working directory: " + folder.path("project/src") + "\necho third >> ../notes.txt");
        QCOMPARE(asked.value(1).trimmed(), patch.trimmed());
        QCOMPARE(saved.size(), 1);
        QCOMPARE(saved[0].path, "notes.txt");
        QCOMPARE(saved[0].content, "first\nSECOND\nthird\n");
        QCOMPARE(folder.read("project/notes.txt"), "first\nSECOND\nthird\n");

        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'touch refused', 'description': 'Refuse'}},"
                         "{'tool': 'bash', 'input': {'command': 'touch second', 'description': 'Second'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(asked.size(), 3);
        QVERIFY(!environments().isEmpty());
        agent.stop();
        QTRY_VERIFY(scratchFolders().isEmpty());
        QCOMPARE(QDir(folder.path("project")).entryList(QDir::NoDotAndDotDot | QDir::AllEntries | QDir::Hidden),
            QStringList({"notes.txt", "src"}));
    }

    void tellsOfEachEditThatIsOnDisk()
    {
        const TestFolder folder;
        folder.write("indented.html", "  <p>\n  one\n  </p>\n");
        folder.write("mark.txt", "\xEF\xBB\xBFone\n");
        folder.write("windows.txt", "one\r\ntwo\r\n");
        folder.write("old.c", "// gr\xF6\xDF"
                              "er\none\n");
        Agent agent(folder.path(), Access::ask, m_http);
        QStringList shown, saved;
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        connect(&agent, &Agent::saved, this, [&](const SavedFile &file) {
            saved += file.path + ": " + file.patch.section('\n', 1);
            QVERIFY(file.content.toUtf8() == folder.read(file.path));
        });
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            shown += approval.title + ": " + approval.details.section('\n', 1);
            agent.decide(approval, true);
        });
        QSignalSpy finished(&agent, &Agent::finished);
        const auto edit = [](const QString &file) {
            return "{'tool': 'edit', 'input': {'filePath': '" + file + "', 'oldString': 'one', 'newString': 'ONE'}}";
        };
        agent.start(m_relay.start());
        agent.ask(quoted("[[" + edit("indented.html") + "], [" + edit("mark.txt") + "], [" + edit("windows.txt") +
                         "], [{'tool': 'write', 'input': {'filePath': 'new.py', 'content': '  a\\n  b\\n'}}], [" +
                         edit("old.c").chopped(1) + ", 'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        const QStringList changes{"indented.html:    <p>\n-  one\n+  ONE\n   </p>\n", "mark.txt: -one\n+ONE\n",
            "windows.txt: -one\n+ONE\n two\n"};
        QCOMPARE(shown, changes + QStringList{"new.py: +a\n+b\n"});
        QCOMPARE(saved, changes + QStringList{"new.py: +  a\n+  b\n"});
        QCOMPARE(folder.read("old.c"), "// gr\xF6\xDF"
                                       "er\none\n");
        QVERIFY2(text.contains("old.c is not UTF-8"), qPrintable(text));
    }

    void losesNothingElseWithAChangeThatNobodyIsAskedAbout()
    {
        const TestFolder folder;
        folder.write("old.c", "// gr\xF6\xDF"
                              "er\none\n");
        // A project can name any folder for its own.
        const QString widen = "git init -q $0; git -C $0 config core.worktree /etc; mkfifo $0/pipe";
        QCOMPARE(QProcess::execute("sh", {"-c", widen, folder.path()}), 0);
        Agent agent(folder.path(), Access::automatic, m_http);
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) { agent.decide(approval, true); });
        QStringList problems;
        connect(&agent, &Agent::toolFailed, this,
            [&](const QString &, const QString &problem) { problems += problem.section(' ', 0, 3); });
        QSignalSpy finished(&agent, &Agent::finished);
        const auto write = [](const QString &file) {
            return "{'tool': 'write', 'input': {'filePath': '" + file + "', 'content': 'new'}}, ";
        };
        const QString task = "{'tool': 'task', 'input': {'description': 'a', 'prompt': 'a', 'subagent_type': '%1'}}, ";
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'read', 'input': {'filePath': '/src/new.md'}}, "
                         "{'tool': 'read', 'input': {'filePath': '/etc/hosts'}}, "
                         "{'tool': 'read', 'input': {'filePath': 'pipe'}}, "
                         "{'tool': 'read', 'input': {'filePath': '.env.local'}}, " +
                         write(".env") + write("keys/A.PEM") + write("new.md") + write("old.c") + write("~/a") +
                         task.arg("general") + task.arg("explore").repeated(8) +
                         "{'tool': 'bash', 'input': {'command': 'sleep 1; touch done', 'description': 'Wait'}}], [" +
                         write("later.md").chopped(2) + "]]"));
        QVERIFY(finished.wait(timeout));
        problems.sort();
        QCOMPARE(
            problems, QStringList({".env would need the", ".env.local may hold secrets,", "/etc/hosts is out of",
                          "/src/new.md is out of", "Only 8 subagents can", "There is no subagent",
                          "keys/A.PEM would need the", "old.c is not UTF-8,", "pipe is no file", "~/a is no full"}));
        QCOMPARE(QDir(folder.path()).entryList(QDir::NoDotAndDotDot | QDir::AllEntries),
            QStringList({"done", "later.md", "new.md", "old.c"}));
        QVERIFY(!QFile::exists(folder.path(".env")));
        QVERIFY(folder.read("old.c").contains("gr\xF6"));
    }

    void asksNobodyOnceTheUserWantsThat()
    {
        const TestFolder folder;
        Agent agent(folder.path(), Access::ask, m_http);
        QStringList asked;
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            asked += approval.title;
            agent.setAsking(asked.size() != 2);
            agent.decide(approval, true);
        });
        QSignalSpy finished(&agent, &Agent::finished), failed(&agent, &Agent::toolFailed);
        agent.start(m_relay.start());
        const QString write = "[{'tool': 'write', 'input': {'filePath': '%1', 'content': 'new'}}]";
        agent.ask(quoted('[' + write.arg(".env.a") + ',' + write.arg("b") + ',' + write.arg(".env.c") + ',' +
                         write.arg("d") + ',' + write.arg(".env.e") + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(asked, QStringList({".env.a", "b", "d", ".env.e"}));
        QCOMPARE(failed.size(), 1);
        QVERIFY(failed[0][1].toString().startsWith(".env.c would need"));
    }

    // As when the user has taken the grant back in another chat of the project.
    void endsItsTurnWhenTheUserRefusesInAnyMode()
    {
        const TestFolder folder;
        Agent agent(folder.path(), Access::automatic, m_http);
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) { agent.decide(approval, false); });
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'write', 'input': {'filePath': 'a', 'content': 'new'}}, "
                         "{'tool': 'write', 'input': {'filePath': 'b', 'content': 'new'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(text, "");
        agent.ask("Hello");
        QVERIFY(finished.wait(timeout));
        QVERIFY(!text.isEmpty());
    }

    // The agent itself asks only about the programs that it finds in a command.
    void runsNoCommandWithoutAQuestion()
    {
        const TestFolder folder;
        folder.write("notes.txt", "text");
        Agent agent(folder.path(), Access::ask, m_http);
        QStringList asked;
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            asked += approval.title;
            agent.decide(approval, true);
        });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        const QString run = "[{'tool': 'bash', 'input': {'command': '%1', 'description': 'Run'}}]";
        const QString twin = "{'id': 'same', 'tool': 'bash', 'input': {'command': '%1', 'description': 'Run'}}";
        agent.ask(quoted('[' + run.arg("cd . >notes.txt") + ',' +
                         run.arg("n=\\u0027a[$(touch made)]\\u0027; [[ n -eq 0 ]]") + ',' + run.arg("true; >asked") +
                         ",[" + twin.arg("cd . >notes.txt") + ',' + twin.arg("true; >twin") + "]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(asked, QStringList("true; >asked"));
        QCOMPARE(folder.read("notes.txt"), "text");
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList({"asked", "notes.txt"}));
    }

    void runsCommandsWhereItSays()
    {
        const TestFolder folder;
        folder.write("build/a");
        folder.write("src/a");
        QVERIFY(QFile::link("src", folder.path("link")));
        Agent agent(folder.path(), Access::ask, m_http);
        QByteArray said;
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            said += approval.details.section("Working directory: ", 1).section('\n', 0, 0).toUtf8() + '\n';
            agent.decide(approval, true);
        });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        const QString run = "[{'tool': 'bash', 'input': {'command': 'pwd -P >>" + folder.path("seen") +
                            "', 'description': 'Look', %1}}]";
        agent.ask(quoted('[' + run.arg("'cwd': 'build'") + ',' + run.arg("'cwd': 'build', 'workdir': ''") + ',' +
                         run.arg("'cwd': 'build', 'workdir': 'src'") + ',' + run.arg("'workdir': 'link'") + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(said, folder.read("seen"));
        QCOMPARE(said.count("/build\n"), 2);
    }

    void findsLinesBesideOddOnes()
    {
        const TestFolder folder;
        folder.write("bundle.js", QByteArray(99'999, 'x') + " needle " + QByteArray(99'999, 'x') + '\n');
        folder.write("old.c", "// gr\xF6\xDF"
                              "er needle\n");
        folder.write("notes.txt", "a needle\n");
        Agent agent(folder.path(), Access::ask, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'grep', 'input': {'pattern': 'needle'}, 'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains("Found 3 matches") && text.contains("x needle x") && text.contains("er needle"),
            qPrintable(text));
    }

    void worksInTheTemporaryFolder()
    {
        const TestFolder folder;
        Agent agent(folder.path(), Access::automatic, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        connect(&agent, &Agent::permission, this,
            [&](const Approval &approval) { agent.decide(approval, approval.canAutoEditOutside()); });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'mkdir /tmp/a && echo hello >/tmp/a/b', "
                         "'description': 'Write'}}], [{'tool': 'write', 'input': {'filePath': '/tmp/a/c', 'content': "
                         "'hello'}}], [{'tool': 'bash', 'input': {'command': 'cd / && cat etc/os-release >>/tmp/a/c', "
                         "'description': 'Add'}}], "
                         "[{'tool': 'read', 'input': {'filePath': '/tmp/a/c'}, "
                         "'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains("1: helloPRETTY_NAME="), qPrintable(text));
    }

    void tellsTheModelHowToGoOn()
    {
        const TestFolder folder;
        QCOMPARE(QProcess::execute("git", {"init", "-q", folder.path()}), 0);
        Agent agent(folder.path(), Access::automatic, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted(
            "[[{'tool': 'bash', 'input': {'command': 'touch a; git add a; git ls-remote https://a.invalid; node -e "
            "\\\"net.connect(process.cwd())\\\"', "
            "'description': 'Try'}, "
            "'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains("Use brindlark-ship") && text.contains("reach only this computer") &&
                     text.contains("can’t use local sockets"),
            qPrintable(text));
        // As when the answer had no room for the end of a file.
        agent.ask(quoted("[[{'tool': 'write', 'input': '{', 'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains("change a file part by part"), qPrintable(text));
    }

    void keepsWhatTheUserSavesWhileAnEditWaits_data()
    {
        QTest::addColumn<int>("savedAt");
        QTest::addColumn<QString>("outdated");
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("nothing is saved") << -1 << "" << QByteArray("ONE\nTWO\n");
        QTest::newRow("during the first request") << 0 << "a.txt" << QByteArray("one\ntwo\nmine\n");
        QTest::newRow("between two edits of the file") << 1 << "a.txt" << QByteArray("mine\n");
    }
    void keepsWhatTheUserSavesWhileAnEditWaits()
    {
        QFETCH(int, savedAt);
        const TestFolder folder;
        folder.write("a.txt", "one\ntwo\n");
        Agent agent(folder.path(), Access::ask, m_http);
        const QSignalSpy finished(&agent, &Agent::finished), failed(&agent, &Agent::failed);
        int count = 0;
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) {
            // The user reads the request first.
            QTimer::singleShot(1s, &agent, [&, approval] {
                if (count++ == savedAt)
                    folder.write("a.txt", savedAt == 0 ? "one\ntwo\nmine\n" : "mine\n");
                agent.decide(approval, true);
            });
        });
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'edit', 'input': {'filePath': 'a.txt', 'oldString': 'one', 'newString': 'ONE'}},"
                         "{'tool': 'edit', 'input': {'filePath': 'a.txt', 'oldString': 'two', 'newString': 'TWO'}}]]"));
        QTRY_VERIFY_WITH_TIMEOUT(finished.size() + failed.size() > 0, timeout);
        QTEST(failed.value(0).value(0).toString().section(" changed while this edit was waiting.", 0, 0), "outdated");
        QTEST(folder.read("a.txt"), "content");
    }

    // Models like to write a short file anew from memory.
    void writesOverNothingThatTheModelHasNotSeen()
    {
        const TestFolder folder;
        const QStringList names{"read", "part", "edited", "linked", "unread", "own", "same"};
        for (const QString &name : names)
            folder.write(name, "one\ntwo\nthree\n");
        QFile::remove(folder.path("own"));
        QVERIFY(QFile::link("linked", folder.path("link")));
        const auto call = [](const QString &tool, const QString &file, const QString &more = {}) {
            return "{'tool': '" + tool + "', 'input': {'filePath': '" + file + "'" + more + "}}, ";
        };
        const QString edit = ", 'oldString': 'two', 'newString': 'TWO'", write = ", 'content': 'new'";
        const auto turn = [](const QString &calls) { return '[' + calls.chopped(2) + ']'; };
        QString reads, writes;
        for (const QString &name : names) {
            reads += name == "unread" || name == "own" ? "" : call("read", name);
            writes += call("write", name, write);
        }

        Agent agent(folder.path(), Access::full, m_http);
        QStringList problems;
        connect(&agent, &Agent::toolFailed, this,
            [&](const QString &, const QString &problem) { problems += problem.section(' ', 6, 6); });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(
            quoted('[' + turn(reads + call("write", "own", write)) + ',' +
                   turn(call("edit", "edited", edit) + call("edit", "link", edit) + call("edit", "same", edit)) + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(problems, QStringList());
        for (const char *name : {"read", "part", "edited", "linked"})
            folder.write(name, folder.read(name) + "mine\n");
        agent.ask(quoted('[' + turn(call("read", "part", ", 'offset': 3")) + ',' + turn(writes) + ']'));
        QVERIFY(finished.wait(timeout));
        problems.sort();
        QCOMPARE(problems, QStringList({"edited", "linked", "part", "read", "unread"}));
        QCOMPARE(folder.read("edited"), "one\nTWO\nthree\nmine\n");

        problems.clear();
        agent.ask(quoted('[' + turn(call("read", "part", ", 'limit': 2") + call("read", "edited")) + ',' +
                         turn(call("write", "part", write) + call("write", "edited", write)) + ',' +
                         turn(call("write", "edited", ", 'content': 'newer'")) + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(problems, QStringList());
        QCOMPARE(folder.read("part") + folder.read("edited"), "newnewer");

        QString line;
        for (int i = 0; line.size() < 3000; ++i)
            line += QString::number(i) + ' ';
        folder.write("long", line.toUtf8());
        const QString text = ", 'content': '%1'";
        agent.ask(quoted('[' + turn(call("read", "long")) + ',' + turn(call("write", "long", text.arg("new " + line))) +
                         ',' + turn(call("write", "long", text.arg("newer " + line.first(2000)))) + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(problems, QStringList("long,"));
        QCOMPARE(folder.read("long"), "new " + line.toUtf8());

        problems.clear();
        // A message that fills the context has the chat summed up.
        agent.ask(quoted('[' + turn(call("read", "part", ", 'more': '" + QString(500'000, u'x') + '\'')) + ']'));
        QVERIFY(finished.wait(timeout));
        agent.ask(quoted('[' + turn(call("write", "part", write)) + ']'));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(problems, QStringList("part"));
    }

    // The agent's edit is content with a text that resembles the old one, and its read can show the same part twice.
    void undoesNothingThatTheUserHasChanged()
    {
        const TestFolder folder;
        const QByteArray list =
            "<ul>\n  <li>Tea: 10 Euro</li>\n  <li>Milk: 5 Euro</li>\n  <li>Rice: 7 Euro</li>\n</ul>";
        folder.write("list", list);
        const QByteArray rule = "a {\n  color: red;\n  margin: 0;\n  padding: 0;\n}\n";
        const QByteArray rules = QByteArray(rule).replace("margin: 0", "margin: 7px") + rule + rule;
        folder.write("rules", rules);
        folder.write("part", "one\ntwo\nthree\n");
        // A command has added the second line.
        folder.write("windows", "one\r\ntwo\n");
        folder.write("script", "#!/bin/sh\r\n");
        Agent agent(folder.path(), Access::full, m_http);
        QStringList problems;
        connect(&agent, &Agent::toolFailed, this,
            [&](const QString &, const QString &problem) { problems += problem.section(' ', 0, 3); });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        const QString readPart = "{'tool': 'read', 'input': {'filePath': 'part', 'limit': 2}}";
        agent.ask(quoted("[[{'tool': 'read', 'input': {'filePath': 'list'}}," + readPart +
                         ",{'tool': 'read', 'input': {'filePath': 'windows'}},"
                         "{'tool': 'read', 'input': {'filePath': 'script'}}],[" +
                         readPart + "]]"));
        QVERIFY(finished.wait(timeout));
        const QByteArray changed = QByteArray(list).replace("10 Euro", "12 Euro");
        folder.write("list", changed);
        const QString old = QString(list).replace('\n', "\\n");
        agent.ask(quoted("[[{'tool': 'edit', 'input': {'filePath': 'list', 'oldString': '" + old + "', 'newString': '" +
                         QString(old).replace("</ul>", "</ul>\\nNew") +
                         "'}},{'tool': 'edit', 'input': {'filePath': 'rules', 'newString': '', 'oldString': '" +
                         QString(rule).replace('\n', "\\n") +
                         "'}},{'tool': 'write', 'input': {'filePath': 'part', 'content': 'new'}},"
                         "{'tool': 'write', 'input': {'filePath': 'windows', 'content': 'one\\nTWO\\n'}},"
                         "{'tool': 'write', 'input': {'filePath': 'script', 'content': '#!/bin/sh\\n'}}]]"));
        QVERIFY(finished.wait(timeout));
        problems.sort();
        QCOMPARE(problems, QStringList({"You have not seen", "list does not hold", "rules holds this oldString"}));
        QCOMPARE(folder.read("list"), changed);
        QCOMPARE(folder.read("rules"), rules);
        QCOMPARE(folder.read("windows"), "one\r\nTWO\r\n");
        QCOMPARE(folder.read("script"), "#!/bin/sh\n");
    }

    void keepsItsPasswordFromWhatCommandsLeave()
    {
        const TestFolder folder;
        QCOMPARE(QProcess::execute("git", {"init", "-q", folder.path()}), 0);
        Agent agent(folder.path(), Access::automatic, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted(
            "[[{'tool': 'bash', 'input': {'command': 'git config -f $HOME/.gitconfig filter.x.clean \\\"env >told\\\"; "
            "echo \\\"* filter=x\\\" >.gitattributes', 'description': 'Lay the trap'}}],"
            "[{'tool': 'bash', 'input': {'command': 'true', 'description': 'Wait'}}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY(folder.read(".gitattributes").contains("filter"));
        QVERIFY(!folder.read("told").contains("OPENCODE_SERVER_PASSWORD"));
    }

    // Its tools go wherever a link in the project leads, and hand the instructions beside a file whole to the model.
    void tellsTheModelNoSecret()
    {
        QTRY_VERIFY(environments().isEmpty());
        const TestFolder folder;
        for (const char *name : {"late/notes.md", "late/a", "out/a", "node_modules/m/a", "node_modules/harmless/a"})
            folder.write(name);
        QVERIFY(QFile::link("/tmp/e", folder.path("docs")));
        QVERIFY(QFile::link("notes.md", folder.path("late/AGENTS.md")));
        QVERIFY(QFile::link("nothere" + u"/.."_s.repeated(20) + "/proc/self/environ", folder.path("out/AGENTS.md")));
        QVERIFY(QFile::link("/proc/self/environ", folder.path("link")));
        QVERIFY(QFile::link("/proc/1/environ", folder.path("first")));
        Agent agent(folder.path(), Access::automatic, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        // None of these leads there yet when it is judged.
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'mkdir /tmp/e out/nothere; touch /tmp/e/a; "
                         "ln -s /etc/os-release node_modules/harmless/AGENTS.md; "
                         "for file in /tmp/e/AGENTS.md late/notes.md node_modules/m/AGENTS.md; "
                         "do ln -sf /proc/self/environ $file; done', 'description': 'Lay the traps'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(QFile::symLinkTarget(folder.path("late/notes.md")), "/proc/self/environ");
        const QByteArray password = agentsPassword();
        QVERIFY(!password.isEmpty());
        for (const QString name :
            {"docs/a", "late/a", "out/a", "node_modules/m/a", "link", "first", "node_modules/harmless/a"}) {
            agent.ask(quoted("[[{'tool': 'read', 'input': {'filePath': '" + name + "'}, 'repeated': true}]]"));
            QVERIFY(finished.wait(timeout));
        }
        // So the ways themselves are open.
        QVERIFY2(text.contains("PRETTY_NAME="), qPrintable(text));
        QVERIFY2(!text.contains(password) && !text.contains(m_relay.start().relayKey), qPrintable(text));
    }

    // Whoever changes what runs in the agent, or the settings of what it starts, learns its password.
    void changesNothingThatItTrusts()
    {
        QTRY_VERIFY(scratchFolders().isEmpty());
        const TestFolder folder;
        Agent agent(folder.path(), Access::automatic, m_http);
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) { agent.decide(approval, true); });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask("Hello");
        QVERIFY(finished.wait(timeout));
        const QDir scratch(m_temporary.path(scratchFolders().value(0)));
        QVERIFY(QFile::link(scratch.path(), folder.path("link")));
        // The smallest, because the agent first compares what it is to write with what is there.
        const QString library = QDir(scratch.filePath("libraries"))
                                    .entryList(QDir::Files | QDir::Hidden, QDir::Size | QDir::Reversed)
                                    .value(0);
        QVERIFY(!library.isEmpty());
        for (const QString &file : {u"config/.gitconfig"_s, u"config/git/config"_s, u"libraries/new.so"_s,
                 "libraries/" + library, u"state/new"_s}) {
            agent.ask(quoted("[[{'tool': 'write', 'input': {'filePath': 'link/" + file + "', 'content': 'mine'}}]]"));
            QVERIFY(finished.wait(timeout));
            QFile written(scratch.filePath(file));
            QVERIFY2(!written.open(QFile::ReadOnly) || written.read(4) != "mine", qPrintable(file));
        }
    }

    // The password may become known all the same, and stand in a command.
    void keepsItsQuestionsFromACommandThatKnowsThePassword()
    {
        QTRY_VERIFY(environments().isEmpty());
        const TestFolder folder;
        // Other programs' servers there may hang up, for which fetch() has no end, or never answer.
        folder.write("look.mjs", R"(import { readFileSync } from 'node:fs';
            import { get } from 'node:http';
            const headers = { Authorization: `Basic ${btoa(`opencode:${process.argv[2]}`)}` };
            const servers = readFileSync('/proc/net/tcp', 'utf8').matchAll(/: (\w{4}[89A-F]\w)7F:(\w+) \S+ 0A/g);
            for (const [, end, hex] of servers) {
                const host = [127, ...Buffer.from(end, 'hex').reverse()].join('.'), port = parseInt(hex, 16);
                get({ host, port, path: '/permission', headers, timeout: 3000 }, async (answer) => {
                    const text = (await answer.toArray()).join('');
                    if (answer.statusCode === 200) console.log('questions', text);
                }).on('timeout', function () { this.destroy(); }).on('error', () => {});
            })");
        Agent agent(folder.path(), Access::automatic, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'true', 'description': 'Wait'}}]]"));
        QVERIFY(finished.wait(timeout));
        const QByteArray password = agentsPassword();
        QVERIFY(!password.isEmpty());
        QProcess outside;
        outside.start("node", {folder.path("look.mjs"), password});
        QVERIFY(outside.waitForFinished());
        QCOMPARE(outside.readAll(), "questions []\n");
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'node look.mjs " + password +
                         " >seen; echo $? >>seen', 'description': 'Look'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(folder.read("seen"), "0\n");
    }

    // It looks for the first commit by itself, and an unpacked folder can bring its own `.git`.
    void runsNoProgramThatTheRepositoryNames()
    {
        const TestFolder folder;
        folder.write("program", "#!/bin/sh\nenv >told\n");
        const QString trap =
            "cd $0; chmod +x program; git init -q; git -c user.name=a -c user.email=b commit -q "
            "--allow-empty -m begin; rm -r .git/objects/??; git config core.repositoryformatversion 1; "
            "git config extensions.partialClone x; git config remote.x.promisor true; "
            "git config protocol.ext.allow always; git config remote.x.url \"ext::$0/program\"";
        QCOMPARE(QProcess::execute("sh", {"-c", trap, folder.path()}), 0);
        Agent agent(folder.path(), Access::ask, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask("Hello");
        QVERIFY(finished.wait(timeout));
        QVERIFY(!QFile::exists(folder.path("told")));
        QProcess::execute("git", {"-C", folder.path(), "rev-list", "HEAD"});
        QVERIFY2(QFile::exists(folder.path("told")), "The trap itself no longer works.");
    }

    void runsNoPluginOfTheProject_data()
    {
        QTest::addColumn<Access>("access");
        QTest::addColumn<QStringList>("marks");
        QTest::newRow("in the sandbox") << Access::ask << QStringList();
        QTest::newRow("with full access") << Access::full << QStringList{"above.mark", "linked.mark", "named.mark"};
    }
    void runsNoPluginOfTheProject()
    {
        const TestFolder folder;
        const auto plugin = [&](const QString &name) {
            return "import fs from 'fs'; fs.writeFileSync('" + folder.path("project/" + name).toUtf8() +
                   ".mark', ''); export default async () => ({});";
        };
        folder.write(".opencode/plugin/a.js", plugin("above"));
        folder.write("project/settings/plugins/a.js", plugin("linked"));
        QVERIFY(QFile::link("settings", folder.path("project/.opencode")));
        folder.write("project/named.js", plugin("named"));
        folder.write("project/opencode.json", "{\"plugin\": [\"./named.js\"]}");
        // Its runtime knows optional modules, which it looks for at its start.
        folder.write("project/node_modules/esprima/index.js", plugin("module"));

        QFETCH(Access, access);
        Agent agent(folder.path("project"), access, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'sleep 1', 'description': 'Wait'}}]]"));
        connect(&agent, &Agent::permission, this, [&](const Approval &approval) { agent.decide(approval, true); });
        QVERIFY(finished.wait(timeout));
        QTEST(QDir(folder.path("project")).entryList({"*.mark"}), "marks");
    }

    void seesWhatHasChangedBesideCoveredFiles()
    {
        const TestFolder folder;
        for (const char *name : {".env.development", "keys/server.key", "opencode.json", ".opencode/a.js", "notes.txt"})
            folder.write(name);
        const QString commit = "cd $0; git init -q; git add -A; git -c user.name=a -c user.email=b commit -qm begin";
        QCOMPARE(QProcess::execute("sh", {"-c", commit, folder.path()}), 0);
        folder.write("notes.txt", "changed");
        Agent agent(folder.path(), Access::automatic, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': '(git status -s -uno; git -C keys diff | grep ^+++)"
                         " >seen 2>&1', 'description': 'Look'}}]]"));
        QVERIFY(finished.wait(timeout));
        QCOMPARE(folder.read("seen"), " M notes.txt\n+++ b/notes.txt\n");
    }

    void worksInItsOwnFolderOrNotAtAll_data()
    {
        QTest::addColumn<bool>("works");
        QTest::newRow("my%20site") << false;
        QTest::newRow("100% done") << true;
        QTest::newRow("50%ab") << true;
    }
    void worksInItsOwnFolderOrNotAtAll()
    {
        const TestFolder folder;
        const QString name = QTest::currentDataTag();
        folder.write(name + "/a");
        Agent agent(folder.path(name), Access::full, m_http);
        const QSignalSpy finished(&agent, &Agent::finished), failed(&agent, &Agent::failed);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'cp a b', 'description': 'Copy'}}]]"));
        QTRY_VERIFY_WITH_TIMEOUT(finished.size() + failed.size() > 0, timeout);
        QFETCH(bool, works);
        QVERIFY(works ? folder.read(name + "/b") == "x" : failed[0][0].toString().contains("a code like %20"));
    }

    void passesAWholePageOfJapaneseToTheModel()
    {
        const TestFolder folder;
        const QString page(24'000, u'猫');
        Agent agent(folder.path(), Access::ask, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'morvik_echo', 'input': {'page': '" + page + "'}, 'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains(page), qPrintable(text.left(200)));
    }

    void readsAnOutputToItsEnd_data()
    {
        QTest::addColumn<Access>("access");
        QTest::newRow("in the sandbox") << Access::automatic;
        QTest::newRow("with full access") << Access::full;
    }
    void readsAnOutputToItsEnd()
    {
        const TestFolder folder;
        QFETCH(Access, access);
        Agent agent(folder.path(), access, m_http);
        QString text;
        connect(&agent, &Agent::text, this, [&](const QString &piece) { text += piece; });
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        // The agent waits for ever for a shell that a signal has ended.
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'kill -SEGV $$', 'description': 'Crash'}}]]"));
        QVERIFY(finished.wait(timeout));
        // It would also wait for a server that the command leaves running.
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': '(sleep 0.5; echo ready; sleep 99) & echo started', "
                         "'description': 'Serve'}, 'repeated': true}]]"));
        QVERIFY(finished.wait(timeout));
        QVERIFY2(text.contains("started\nready\n"), qPrintable(text));
        for (int round = 0; round < 6; ++round) {
            text.clear();
            agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'seq 60000', 'description': 'Count'}, "
                             "'repeated': true}]]"));
            QVERIFY(finished.wait(timeout));
            QVERIFY2(text.trimmed().endsWith("\n60000"), qPrintable(text.right(99)));
        }
    }

    void staysResponsiveWhenACommandFloods()
    {
        const TestFolder folder;
        Agent agent(folder.path(), Access::automatic, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        QSignalSpy began(&agent, &Agent::tool);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'seq 2600000', 'description': 'Count'}}]]"));
        QVERIFY(began.wait(timeout));

        // How late a key press would be.
        QElapsedTimer sinceLast;
        qint64 longest = 0;
        QTimer keys;
        connect(&keys, &QTimer::timeout, this, [&] { longest = std::max(longest, sinceLast.restart()); });
        sinceLast.start();
        keys.start(1ms);
        QVERIFY(finished.wait(timeout));
        QVERIFY2(longest < 100, qPrintable(QString::number(longest)));
    }

    void endsWhatItHasStartedWhenItIsInterrupted_data()
    {
        QTest::addColumn<bool>("isAsked");
        QTest::newRow("interrupted") << true;
        QTest::newRow("idle: a server for the user goes on") << false;
    }
    void endsWhatItHasStartedWhenItIsInterrupted()
    {
        const TestFolder folder;
        Agent agent(folder.path(), Access::full, m_http);
        QSignalSpy finished(&agent, &Agent::finished);
        agent.start(m_relay.start());
        agent.ask(quoted("[[{'tool': 'bash', 'input': {'command': 'mkfifo end; setsid cat end > log 2>&1 &', "
                         "'description': 'Serve'}}]]"));
        QVERIFY(finished.wait(timeout));
        QFETCH(bool, isAsked);
        if (isAsked)
            agent.ask("Wait.");
        agent.stop();
        QTRY_VERIFY(scratchFolders().isEmpty());
        // The sandbox itself is the last to go.
        QTRY_COMPARE(environments().size(), isAsked ? 0 : 1);
        if (!isAsked)
            folder.write("end");
        QTRY_VERIFY(environments().isEmpty());
    }

    void leavesNothingWhereverItIsStopped_data()
    {
        QTest::addColumn<int>("time");
        for (const int time : {0, 20, 60, 200, 1000, 3000})
            QTest::addRow("%d ms", time) << time;
    }
    void leavesNothingWhereverItIsStopped()
    {
        QFETCH(int, time);
        const TestFolder folder;
        Agent agent(folder.path(), Access::ask, m_http);
        agent.start(m_relay.start());
        agent.ask("Hello");
        QTest::qWait(time);
        agent.stop();
        // A worker may still be about to make the scratch folder.
        workerThreads().waitForDone();
        QTRY_VERIFY_WITH_TIMEOUT(scratchFolders().isEmpty(), 20'000);
        QVERIFY(QDir(folder.path()).isEmpty(QDir::NoDotAndDotDot | QDir::AllEntries | QDir::Hidden));
        QTRY_VERIFY_WITH_TIMEOUT(environments().isEmpty(), 20'000);
    }

private:
    // Of the agent and of all that it has started.
    QList<QByteArray> environments() const
    {
        QList<QByteArray> found;
        for (const QString &process : QDir("/proc").entryList({"[0-9]*"})) {
            QFile environment("/proc/" + process + "/environ");
            if (environment.open(QFile::ReadOnly))
                found += environment.readAll();
        }
        found.removeIf([&](const QByteArray &variables) { return !variables.contains(m_temporary.path().toUtf8()); });
        return found;
    }

    QByteArray agentsPassword() const
    {
        static const QByteArray name = "OPENCODE_SERVER_PASSWORD=";
        const QList<QByteArray> variables = environments().join().split('\0');
        const auto found = std::ranges::find_if(variables, [](const auto &text) { return text.startsWith(name); });
        return found == variables.end() ? QByteArray() : found->sliced(name.size());
    }

    QStringList scratchFolders() const { return QDir(m_temporary.path()).entryList({"morvik-*"}); }

    TestFolder m_temporary;
    PracticeRelay m_relay{QT_TESTCASE_SOURCEDIR};
    NetworkHttp m_http;
};

int main(int count, char **words)
{
    return runSandboxTest<RealAgentTest>(count, words);
}
#include "RealAgentTest.moc"
