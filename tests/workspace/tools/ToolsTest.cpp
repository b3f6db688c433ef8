#include "tests/engine/relay/ToolClient.h"
#include "tests/HttpServer.h"
#include "tests/workspace/tools/ToolTurn.h"
#include "workspace/chats/Chats.h"

using namespace Qt::StringLiterals;

static const QString declined = u"Problem: Declined, expired or chat changed. Do not retry."_s;

class ToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void servesAllOfThemToAClientThatIsNotOurs()
    {
        if (!ToolClient::isInstalled())
            QSKIP("The client needs the npm packages that come with the build.");
        ToolTurn test;
        QVERIFY(test.begin());
        QStringList cards;
        connect(&test.prompts, &ToolPrompts::toolPromptChanged, this, [&] {
            if (test.prompts.toolPrompt())
                cards.append(test.prompts.toolPrompt()->title());
            test.approve();
        });
        Relay relay(test.services.models, {});
        relay.native = test.turn.activeRelay()->native;
        const QJsonObject told = ToolClient::call(relay, R"([
            {"name": "ask_question", "arguments": {"question": "Which?"}},
            {"name": "search_chats", "arguments": {"query": "bats"}},
            {"name": "web_search", "arguments": {"queries": ["owls"]}},
            {"name": "web_fetch", "arguments": {"url": "127.0.0.2:1"}},
            {"name": "automation_manage", "arguments": {"action": "list"}}
        ])");
        QCOMPARE(told["tools"].toArray(), (QJsonArray{"ask_question", "search_chats", "web_search", "web_fetch",
                                              "automation_manage", "browser", "desktop"}));
        QCOMPARE(cards.size(), 5);
        QStringList answers;
        for (const QJsonValue answer : told["answers"].toArray())
            answers.append(answer["content"][0]["text"].toString().section(". ", 0, 0));
        QCOMPARE(answers, (QStringList{"approved", "No matches.", "The search didn't work", "127.0.0.2 did not answer",
                              "No schedules."}));
    }

    void showsNoCardForBadArguments()
    {
        const QString question = "Invalid question or answers.", queries = "Expected 1–3 short queries.",
                      address = "Enter an HTTPS documentation URL or HTTP(S) browser URL.";
        const QList<std::array<QString, 3>> calls{
            {"ask_question", "{'question': 7}", question},
            {"ask_question", "{'question': '" + QString(1'501, 'q') + "'}", question},
            {"ask_question", "{'question': 'q', 'options': ['1', '2', '3', '4', '5', '6', '7']}", question},
            {"ask_question", "{'question': 'q', 'options': ['a', 'a']}", question},
            {"ask_question", "{'question': 'q', 'options': ['']}", question},
            {"ask_question", "{'question': 'q', 'options': ['" + QString(301, 'o') + "']}", question},
            {"search_chats", "{'query': ''}", "Enter search words."},
            {"web_search", "{'queries': 'owls'}", queries},
            {"web_search", "{'queries': ['a', 1]}", queries},
            {"web_search", "{'queries': ['a', 'b', 'c', 'd']}", queries},
            {"web_search", "{'queries': ['" + QString(201, u'ä') + "']}", queries},
            {"web_search", "{'queries': ['030 1234 5678']}", "No public search terms left."},
            {"web_fetch", "{}", address},
            {"web_fetch", "{'url': 'localhost:3000'}", address},
            {"web_fetch", "{'url': 'example.com\\n'}", address},
        };
        ToolTurn test;
        QVERIFY(test.begin());
        for (const auto &[tool, arguments, sentence] : calls) {
            Pending call(test.call(tool, arguments));
            QVERIFY2(call.hasEnded(), qPrintable(arguments));
            QCOMPARE(call.outcome(), "Problem: " + sentence);
        }
    }

    void passesTheAnswerToAQuestionOn()
    {
        ToolTurn test;
        QVERIFY(test.begin());
        const QString longest = u"🦉"_s.repeated(1'500);
        Pending call(test.call("ask_question", "{'question': '" + longest + "', 'options': 'none'}"));
        QCOMPARE(test.card(), "Question\n" + longest);
        QCOMPARE(test.prompts.toolPrompt()->kind(), ToolPrompt::Question);
        test.prompts.toolPrompt()->reply(" Barn owls ");
        QCOMPARE(call.outcome(), " Barn owls ");
    }

    void hidesNothingFromTheUserWhoIsToAgree()
    {
        ToolTurn test;
        QVERIFY(test.begin());
        const QString harmless = u"cafe\u0301 👨‍👩‍👧"_s, hidden = u"\U000E0070\U000E0077\u202e\u200b"_s;
        Pending call(test.call("web_search", "{'queries': ['" + harmless + "', 'owls" + hidden + "']}"));
        QCOMPARE(test.card(), "Search the web\n" + harmless + "\nowls" + QString(4, QChar::ReplacementCharacter));
    }

    void sendsNothingWithoutConsentInAnyMode_data()
    {
        QTest::addColumn<Access>("access");
        QTest::newRow("approve for me") << Access::automatic;
        QTest::newRow("full access") << Access::full;
    }
    void sendsNothingWithoutConsentInAnyMode()
    {
        QFETCH(Access, access);
        ToolTurn test;
        QVERIFY(test.begin());
        test.approvals.setAccess(access);
        test.workspace.core().computer.enable();
        HttpServer server;
        const QString host = u"127.0.0.1:%1"_s.arg(server.serverPort());
        const auto searches = [&test] {
            return std::ranges::count(
                test.services.http.requests, "/search", [](const auto &r) { return r.url.path(); });
        };

        for (const bool agrees : {false, true}) {
            Pending search(test.call("web_search", "{'queries': ['barn owls me@a.de', 'me@a.de', 'bats']}"));
            Pending fetch(test.call("web_fetch", "{'url': 'https://" + host + "/größe\u202e'}"));
            QCOMPARE(test.card(), "Search the web\nbarn owls\nbats");
            test.prompts.toolPrompt()->reply(agrees ? "approved" : "");
            QCOMPARE(search.outcome() == declined, !agrees);
            QTRY_COMPARE(test.card(),
                "Fetch document directly from your computer\nhttps://" + host + "/gr%C3%B6%C3%9Fe%E2%80%AE");
            QTest::qWait(100);
            QCOMPARE(server.requests.size(), 0);
            test.prompts.toolPrompt()->reply(agrees ? "approved" : "");
            QTest::qWait(100);
            QTRY_COMPARE(server.requests.size(), int(agrees));
            QCOMPARE(searches(), int(agrees));
        }
    }

    void searchesOtherProjectsOnlyWhenAskedTo()
    {
        ToolTurn test;
        QVERIFY(test.begin("[{'wait': 60000}, {'status': 'café'}]"));
        Pending near(test.call("search_chats", "{'query': 'CAFE', 'scope': 'All'}"));
        QCOMPARE(test.card(), "Share matching chat excerpts with the model\n" + test.project.path() + "\nCAFE");
        // The library counts as it is when the user agrees.
        Library &library = test.library.change();
        library.threads.append({.folder = QUrl::fromLocalFile("/far"), .lines = {{.user = true, .text = "Far Café"}}});
        library.threads.append({.folder = test.workspace.project()->folder(), .lines = {{.text = "Near Café"}}});
        library.conversations.append({.lines = {{.text = "General Café"}}});
        test.approve();
        QCOMPARE(near.outcome(), "Near Café · Assistant\nNear Café");

        Pending all(test.call("search_chats", "{'query': 'CAFE', 'scope': 'all'}"));
        QVERIFY(test.card().endsWith("\nAll local projects and general chats\nCAFE"));
        test.approve();
        QCOMPARE(all.outcome(),
            "Far Café · User\nFar Café\n\nNear Café · Assistant\nNear Café\n\nGeneral Café · Assistant\nGeneral Café");
    }

    void takesTheCardAwayForGood_data()
    {
        QTest::addColumn<QString>("event");
        for (const char *event :
            {"another chat", "automations", "general chat", "stop", "finished", "another account", "refusal"})
            QTest::newRow(event) << event;
    }
    void takesTheCardAwayForGood()
    {
        QFETCH(QString, event);
        ToolTurn test;
        QVERIFY(test.begin());
        const QUuid chat = test.turn.workingID();
        Pending shown(test.call("ask_question", "{'question': '1'}")),
            next(test.call("ask_question", "{'question': '2'}"));
        QCOMPARE(test.card(), "Question\n1");
        if (event == "another chat")
            test.workspace.chats()->select();
        else if (event == "automations")
            test.workspace.window()->showAutomations(true);
        else if (event == "general chat")
            test.workspace.window()->setMode(WindowState::Mode::chat);
        else if (event == "stop")
            test.turn.stop();
        else if (event == "finished")
            test.turn.finish();
        else if (event == "refusal")
            test.turn.noteRefusal(); // Of a command of the same answer.
        else
            test.library.change().account->token = "other";
        QTRY_COMPARE_WITH_TIMEOUT(test.card(), "", 100);
        QCOMPARE(shown.outcome(), declined);
        QCOMPARE(next.outcome(), "Problem: Chat changed or prompt expired.");
        if (test.turn.activeRelay())
            QCOMPARE(Pending(test.call("ask_question", "{}")).outcome(), "Problem: Requires the active project chat.");

        test.workspace.window()->setMode(WindowState::Mode::code);
        test.workspace.chats()->select(chat);
        QTest::qWait(20);
        QCOMPARE(test.card(), "");
    }

    void carriesNoCallIntoTheNextTurnOfTheSameAgent()
    {
        ToolTurn test;
        QVERIFY(test.begin());
        Pending shown(test.call("ask_question", "{'question': '1'}"));
        Pending next(test.call("ask_question", "{'question': '2'}"));
        test.turn.finish();
        test.turn.begin(test.library.content().current, "Working");
        QCOMPARE(next.outcome(), "Problem: Chat changed or prompt expired.");
    }

    void refusesConsentForAFolderThatWasReplaced()
    {
        ToolTurn test;
        QVERIFY(test.begin());
        Pending call(test.call("search_chats", "{'query': 'owls'}"));
        const TestFolder aside;
        const QString path = test.project.path();
        QVERIFY(QDir().rename(path, aside.path("project")) && QDir().mkdir(path));
        test.approve();
        QCOMPARE(call.outcome(), declined);
    }
};

QTEST_GUILESS_MAIN(ToolsTest)
#include "ToolsTest.moc"
