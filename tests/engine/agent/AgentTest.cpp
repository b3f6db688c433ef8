#include "engine/agent/Agent.h"

#include "platform/NetworkHttp.h"
#include "tests/engine/agent/ScriptedInstallation.h"

#include <QTest>

using namespace std::chrono_literals;

/// Talks to the scripted agent and writes down what it tells, one event a line. $P stands for the project's folder.
class Conversation
{
public:
    TestFolder project;
    QStringList events;
    QString problem;
    bool allows = true;

    explicit Conversation(const AgentTimeouts &timeouts = {}) : agent(project.path(), Access::ask, m_http, timeouts)
    {
        QObject::connect(&agent, &Agent::text, &agent, [this](const QString &piece) { note(piece.trimmed()); });
        QObject::connect(&agent, &Agent::tool, &agent,
            [this](const QString &id, const QString &title, const ToolInput &) { note("tool " + id + ' ' + title); });
        QObject::connect(&agent, &Agent::toolFinished, &agent, [this](const QString &id) { note("end " + id); });
        QObject::connect(&agent, &Agent::saved, &agent,
            [this](const SavedFile &file) { note("saved " + file.path + ' ' + file.content); });
        QObject::connect(&agent, &Agent::permission, &agent, [this](const Approval &approval) {
            note("asks " + approval.title + ' ' + approval.details + (approval.commandKey.isEmpty() ? "" : " *"));
            agent.decide(approval, allows);
        });
        QObject::connect(&agent, &Agent::finished, &agent, [this] { m_isOver = true; });
        QObject::connect(&agent, &Agent::failed, &agent, [this](const QString &sentence) {
            problem = sentence;
            m_isOver = true;
        });
    }

    /// The steps have ' in place of ".
    bool run(const QByteArray &steps)
    {
        agent.start({});
        agent.ask(prompt(steps));
        return waitForEnd();
    }
    bool goOn(const QByteArray &steps)
    {
        m_isOver = false;
        agent.ask(prompt(steps));
        return waitForEnd();
    }

private:
    QString prompt(QByteArray steps) const
    {
        return QString::fromUtf8(steps.replace('\'', '"').replace("$P", project.path().toUtf8()));
    }
    bool waitForEnd() const
    {
        return QTest::qWaitFor([this] { return m_isOver; }, 20'000);
    }
    void note(QString event) { events.append(event.replace(project.path(), "$P")); }

    NetworkHttp m_http;
    bool m_isOver = false;

public:
    Agent agent;
};

// What the real agent sends for a command and for a change of notes.txt, shortened.
static const QByteArray command =
    "{'toolCallId': 'a', 'title': 'ls', 'kind': 'execute', 'locations': [], 'rawInput': {'command': 'ls'}}";
static const QByteArray commandFolder = "{'update': {'sessionUpdate': 'tool_call_update', 'toolCallId': 'a', 'title': "
                                        "'ls', 'kind': 'execute', 'status': 'in_progress', 'locations': [{'path': "
                                        "'$P/sub'}], 'rawInput': {'command': 'ls', 'workdir': 'sub'}}}";
static const QByteArray edit =
    "{'toolCallId': 'b', 'title': '$P/notes.txt', 'kind': 'edit', 'locations': [{'path': '$P/notes.txt'}], 'rawInput': "
    "{'filepath': '$P/notes.txt', 'diff': 'Index\\n@@ -0,0 +1 @@\\n+new'}, 'content': [{'type': 'diff', 'path': "
    "'$P/notes.txt', 'newText': 'new'}]}";
static const QByteArray listedEdit =
    "{'id': 'per_2', 'sessionID': 'ses_1', 'permission': 'edit', 'tool': {'callID': 'b'}, 'metadata': "
    "{'filepath': '$P/notes.txt', 'diff': 'Index\\n@@ -0,0 +1 @@\\n+new'}}";
static const QByteArray editEnds =
    "{'update': {'sessionUpdate': 'tool_call_update', 'toolCallId': 'b', 'status': 'completed'}}";
static const QByteArray writes = "{'write': {'path': '$P/notes.txt', 'content': 'new'}}";
static const QByteArray asksForEdit = "asks notes.txt @@ -0,0 +1 @@\n+new";

class AgentTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (QFINDTESTDATA("node_modules").isEmpty())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void tellsWhatHappens_data()
    {
        QTest::addColumn<QByteArray>("steps");
        QTest::addColumn<QStringList>("events");
        QTest::addColumn<bool>("allows");

        QTest::newRow("a message that looks like a command")
            << QByteArray("/api fails, why?") << QStringList{"Message: /api fails, why?"} << true;
        // As in a text that was copied together from files. The agent passes over the mark.
        QTest::newRow("a command behind a mark of the byte order")
            << QByteArray(" \uFEFF/api") << QStringList{"Message:  \uFEFF/api"} << true;
        QTest::newRow("folder of a command after its request")
            << "[{'ask': " + command + "}, {'wait': 20}, " + commandFolder + ", {'answers': 1}]"
            << QStringList{"tool a ls", "asks ls Working directory: $P/sub\nls *", "a: once"} << true;
        QTest::newRow("no folder") << "[{'ask': " + command + "}, {'answers': 1}]"
                                   << QStringList{"asks ls ls", "a: once"} << true;
        QTest::newRow("nothing is asked after a refusal")
            << "[{'ask': " + edit + "}, {'answers': 1}, {'ask': " + command + "}, {'answers': 2}]"
            << QStringList{QString(asksForEdit), "b: reject", "a: cancelled"} << false;

        const QByteArray allowed = "[{'ask': " + edit + "}, {'answers': 1}, ";
        const QStringList asked{QString(asksForEdit), "b: once"};
        QTest::newRow("file written after its announcement")
            << allowed + writes +
                   ", {'file': {'path': '$P/notes.txt', 'content': 'new', 'after': 100}}, {'answers': 2}, " + writes +
                   ", {'answers': 3}]"
            << asked + QStringList{"saved notes.txt new", "written", "No matching approved edit"} << true;
        QTest::newRow("file replaced by a link")
            << allowed +
                   "{'file': {'path': '$P/other', 'content': 'new'}}, {'file': {'path': '$P/notes.txt', 'content': "
                   "'new'}}, {'file': {'path': '$P/notes.txt', 'link': '$P/other'}}, " +
                   writes + ", {'answers': 2}]"
            << asked + QStringList{"File contents differ"} << true;
        QTest::newRow("file without announcement")
            << allowed + "{'file': {'path': '$P/notes.txt', 'content': '\xEF\xBB\xBFnew'}}, " + editEnds + "]"
            << asked + QStringList{"end b", "saved notes.txt \uFEFFnew"} << true;
        QTest::newRow("file with another text than announced")
            << allowed + "{'file': {'path': '$P/notes.txt', 'content': '  new'}}, " + writes + ", {'answers': 2}, " +
                   editEnds + "]"
            << asked + QStringList{"File contents differ", "end b", "saved notes.txt   new"} << true;
        QTest::newRow("file of a change that has failed")
            << allowed + QByteArray(editEnds).replace("completed", "failed") + ", " + writes + ", {'answers': 2}]"
            << asked + QStringList{"No matching approved edit"} << true;
        QTest::newRow("file that nobody allowed")
            << "[" + writes + ", {'answers': 1}]" << QStringList{"No matching approved edit"} << true;
    }
    void tellsWhatHappens()
    {
        const ScriptedInstallation installation;
        QFETCH(QByteArray, steps);
        Conversation conversation;
        QFETCH(bool, allows);
        conversation.allows = allows;
        QVERIFY(conversation.run(steps));
        QCOMPARE(conversation.problem, "");
        QTEST(conversation.events, "events");
    }

    void beginsEachPromptAfresh()
    {
        const ScriptedInstallation installation;
        Conversation conversation;
        QVERIFY(conversation.run("Hello"));
        conversation.agent.decide(Approval(), false);
        QVERIFY(conversation.goOn("[{'ask': " + edit + "}, {'answers': 1}]"));
        QCOMPARE(conversation.events, QStringList({"Hello", QString(asksForEdit), "b: once"}));
    }

    void noticesWhatTheAgentDoesNotSay_data()
    {
        QTest::addColumn<QByteArray>("steps");
        QTest::addColumn<QStringList>("events");
        QTest::addColumn<QString>("problem");

        const QByteArray entry = "{'id': 'per_1', 'sessionID': 'ses_1', 'permission': 'bash', 'tool': {'callID': 'a'}, "
                                 "'metadata': {'command': 'ls'}}";
        const QByteArray silence = "{'wait': 15000}";
        const QString asked = "asks Run command Working directory: $P/sub\nls *", tool = "tool a ls";
        QTest::newRow("a request that never arrived")
            << "[" + commandFolder + ", {'list': [" + entry + "]}, {'answers': 1}]"
            << QStringList{tool, asked, "per_1: once through the list"} << "";
        QTest::newRow("a change that was never asked for")
            << "[{'list': [" + listedEdit +
                   "]}, {'answers': 1}, {'file': {'path': '$P/notes.txt', 'content': 'new'}}, " + editEnds + "]"
            << QStringList{QString(asksForEdit), "per_2: once through the list", "end b", "saved notes.txt new"} << "";
        QTest::newRow("a change that was never asked for, of a file that has changed since")
            << "[{'update': {'sessionUpdate': 'tool_call_update', 'toolCallId': 'b', 'rawInput': {'filePath': "
               "'notes.txt'}}}, {'wait': 500}, {'file': {'path': '$P/notes.txt', 'content': 'mine'}}, {'list': [" +
                   listedEdit + "]}, {'answers': 1}]"
            << QStringList{QString(asksForEdit)}
            << "notes.txt changed while this edit was waiting. Continue to request it again.";
        QTest::newRow("an answer that was not taken")
            << "[" + commandFolder + ", {'list': [" + entry + "]}, {'ask': " + command + "}, {'answers': 2}]"
            << QStringList{tool, "asks ls Working directory: $P/sub\nls *", "a: once", "per_1: once through the list"}
            << "";
        QTest::newRow("a request that can't be shown")
            << "[{'list': [" + QByteArray(entry).replace("bash", "skill") + "]}, " + silence + "]" << QStringList()
            << "OpenCode is waiting for a request Brindlark couldn’t verify. Continue to request it again.";
        QTest::newRow("silence")
            << "[" + silence + "]" << QStringList()
            << "The agent stopped responding. Continue to check the project and finish the remaining work.";
        QTest::newRow("a command of an agent that is not at work")
            << "[" + commandFolder + ", " + silence + "]" << QStringList{tool}
            << "The agent stopped responding. Continue to check the project and finish the remaining work.";
        QTest::newRow("a long command") << "[" + commandFolder + ", {'status': 'busy'}, {'wait': 3000}]"
                                        << QStringList{tool} << "";
    }
    void noticesWhatTheAgentDoesNotSay()
    {
        const ScriptedInstallation installation;
        QFETCH(QByteArray, steps);
        Conversation conversation({30s, {700ms}, 200ms, 100ms});
        QVERIFY(conversation.run(steps));
        QTEST(conversation.problem, "problem");
        QTEST(conversation.events, "events");
    }

    void waitsAsLongAsTheModelWrites()
    {
        const ScriptedInstallation installation;
        Conversation conversation({30s, {700ms}, 200ms, 100ms});
        bool isWriting = true;
        conversation.agent.setModelWait([&] { return isWriting; });
        QVERIFY(conversation.run("[{'status': 'busy'}, {'wait': 2500}]"));
        QCOMPARE(conversation.problem, "");
        isWriting = false;
        QVERIFY(conversation.goOn("[{'wait': 15000}]"));
        QVERIFY(conversation.problem.startsWith("The agent stopped responding."));
    }

    void rehearsesWhileNothingIsAsked()
    {
        // Without quotes, what it prints is one line.
        const ScriptedInstallation installation(
            R"(set -f
            answer() { read line; echo $1; }
            answer '{"id": 1, "result": {}}'
            answer '{"id": 2, "result": {"sessionId": "ses_1", "configOptions": [
                {"id": "model", "currentValue": "morvik/deepseek-v4-1-flash-1214"}]}}'
            answer '{"method": "session/update", "params": {"update": {}}}'
            sleep 0.01
            echo '{"id": 4, "result": {"sessionId": "ses_2"}}'
            answer '{"method": "session/update", "params": {"update": {
                "sessionUpdate": "agent_message_chunk", "content": {"text": "Asked"}}}}'
            exec sleep 30)");
        Conversation conversation;
        conversation.agent.start({});
        // While the window is busy, several messages wait for it.
        const auto isAsked = [&] {
            QThread::msleep(100);
            return !conversation.events.isEmpty();
        };
        QVERIFY(QTest::qWaitFor(isAsked));
    }

    void failsWhenTheAgentReadsNoMore()
    {
        const ScriptedInstallation installation(
            "read line; exec <&-; echo '{\"id\": 1, \"result\": {}}'; exec sleep 30");
        Conversation conversation;
        QVERIFY(conversation.run("Hello"));
        QCOMPARE(conversation.problem, "Could not contact OpenCode.");
    }

    void failsWithAReason()
    {
        const ScriptedInstallation installation;
        Conversation slow({1ms, {}, 1s, 1s});
        QVERIFY(slow.run("late"));
        QCOMPARE(slow.problem, "OpenCode took too long to start.");
        QVERIFY(!slow.agent.isOpen());

        Conversation broken;
        QVERIFY(broken.run("[{'unknown': 1}]"));
        QCOMPARE(broken.problem, "Internal error");

        Conversation ended;
        QVERIFY(ended.run("[{'exit': 0}]"));
        QCOMPARE(ended.problem, "OpenCode stopped. Retry or choose a different folder.");
    }
};

QTEST_GUILESS_MAIN(AgentTest)
#include "AgentTest.moc"
