#include "workspace/computer/Computer.h"

#include "tests/resultOf.h"
#include "tests/TestDesktop.h"
#include "tests/workspace/tools/ToolTurn.h"

#include <QJsonArray>

static const QString denied = "Problem: Action denied or timed out.";
static const QString stale = "Unsupported action or stale control.";

class ComputerTurn : public ToolTurn
{
public:
    Computer &computer = *workspace.computer();
    WindowPicker &picker = *computer.picker();

    [[nodiscard]] bool share(const PeerWindow &peer)
    {
        peer.app();
        picker.setOpen(true);
        if (!QTest::qWaitFor([this] { return !picker.appNames().isEmpty(); }, 20'000))
            return false;
        picker.choose(0);
        std::ignore = QTest::qWaitFor([this] { return picker.canShare(); }, 20'000);
        picker.share();
        return computer.session();
    }
    /// As the agent's command, with ' in place of ".
    Task<QString> post(QString json)
    {
        co_return co_await turn.activeRelay()->computer(json.replace('\'', '"').toUtf8());
    }
    /// Reads the window, and gives the request for the control with that label.
    QString requestFor(const QString &label, const QString &members)
    {
        for (const QJsonValue control : QJsonDocument::fromJson(resultOf(post("{'action':'read'}")).toUtf8()).array()) {
            if (control["label"] == label && control["action"].isString())
                return "{'id':'" + control["id"].toString() + "'," + members + '}';
        }
        return {};
    }
    void respond(bool allow) const { computer.session()->respond(computer.session()->pendingID(), allow); }

    void enable() const
    {
        computer.askToEnable();
        computer.enableComputerUse();
        computer.closeQuestion();
    }
    Task<QString> desktop(const QString &action, const DesktopApp &app, const QString &members = {})
    {
        return call("desktop", QString("{'action':'%1','id':'%2'%3}").arg(action).arg(app.pid()).arg(members));
    }
};

class ComputerTest : public QObject
{
    Q_OBJECT

    TestDesktop m_desktop;

private slots:
    // First, because accessibility stays on.
    void thePickerTurnsOnAccessibility()
    {
        ComputerTurn test;
        test.picker.setOpen(true);
        test.picker.checkAgain();
        QTRY_COMPARE_WITH_TIMEOUT(test.picker.issue(), "The system still hasn’t granted access to this copy.", 20'000);
        test.computer.permissions()->turnOnAccessibility();
        QTRY_VERIFY_WITH_TIMEOUT(test.computer.permissions()->accessibility() && test.picker.issue().isEmpty(), 20'000);
    }

    void eachStepInASharedWindowWaitsForTheUser()
    {
        PeerWindow peer;
        ComputerTurn test;
        QVERIFY(test.share(peer));
        QVERIFY(!test.computer.canEnable());
        QVERIFY(test.begin());

        for (const char *members : {"'action':'click'", "'action':'type'", "'action':'type','text':'a\\nb'"})
            QCOMPARE(problemOf(test.post(test.requestFor("Name", members))), stale);
        const QString typing = test.requestFor("Name", "'action':'type','text':'Ada'");
        Pending typed(test.post(typing));
        QCOMPARE(
            test.computer.session()->proposal(), "A command of the agent asks for this.\nReplace “Name” with\nAda");
        QCOMPARE(problemOf(test.post("{'action':'read'}")), "Computer use unavailable or busy.");
        const QUuid answered = test.computer.session()->pendingID();
        test.respond(true);
        QCOMPARE(typed.outcome(), "Action accepted. Inspect the window to verify the result.");
        QCOMPARE(peer.ask("fields"), "Ada|");
        QCOMPARE(problemOf(test.post(typing)), stale);

        Pending refused(test.post(test.requestFor("Save", "'action':'click'")));
        test.computer.session()->respond(answered, true);
        test.respond(false);
        QCOMPARE(refused.outcome(), denied);
        peer.ask("rename");
        Pending renamed(test.post(test.requestFor("Delete\nall", "'action':'click'")));
        QCOMPARE(test.computer.session()->proposal(), "A command of the agent asks for this.\nClick “Delete↵all”?");
        test.respond(false);
        QCOMPARE(renamed.outcome(), denied);

        Pending stopped(test.post(test.requestFor("Delete\nall", "'action':'click'")));
        test.respond(true);
        test.computer.revokeComputer();
        QCOMPARE(stopped.outcome(), denied);
        QCOMPARE(problemOf(test.post("{'action':'read'}")), "Window sharing ended.");
        QCOMPARE(peer.ask("events"), "");
    }

    void aWindowIsSharedForOneMessage()
    {
        const PeerWindow peer;
        ComputerTurn test;
        const QByteArray answers =
            "[{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Hi'}}}]";
        const auto nextAgentHasWindow = [&] {
            test.send(answers);
            return test.answer() && test.turn.activeRelay()->computer;
        };
        QVERIFY(!nextAgentHasWindow());
        QVERIFY(test.share(peer));
        QVERIFY(nextAgentHasWindow());
        QVERIFY(!test.computer.session());
        QVERIFY(!nextAgentHasWindow());
    }

    void theDesktopToolAsksUnlessComputerUseIsEnabled()
    {
        PeerWindow peer;
        ComputerTurn test;
        test.computer.askToEnable();
        QVERIFY(test.begin());
        test.computer.enableComputerUse();
        QVERIFY(!test.computer.isEnabled());

        Pending declined(test.desktop("type", peer, ",'text':'a\\u202e'"));
        QTRY_COMPARE_WITH_TIMEOUT(test.card(),
            QString("Computer · type in peerWindow\npeerWindow\n{'action':'type','id':'%1','text':'a\ufffd'}")
                .arg(peer.pid())
                .replace('\'', '"'),
            20'000);
        test.prompts.toolPrompt()->decline();
        QVERIFY(declined.outcome().startsWith("Problem: Declined"));

        test.enable();
        QCOMPARE(resultOf(test.call("desktop", "{'action':'apps'}")), QString("%1 peerWindow").arg(peer.pid()));
        QCOMPARE(resultOf(test.desktop("type", peer, ",'text':'b'")), "Input dispatched. Verify the result.");
        QCOMPARE(peer.ask("text"), "b");
        const DesktopApp terminal("xterm");
        QCOMPARE(problemOf(test.desktop("focus", terminal)), "Choose an available app from apps.");
    }

    void turningOffEndsWhatTheGrantHasBegun_data()
    {
        QTest::addColumn<QString>("action");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("screenshot") << "screenshot"
                                    << "Problem: Sharing ended.";
        QTest::newRow("typing") << "type"
                                << "Problem: Target app changed.";
    }
    void turningOffEndsWhatTheGrantHasBegun()
    {
        QFETCH(QString, action);
        PeerWindow peer;
        ComputerTurn test;
        QVERIFY(test.begin());
        Pending call(test.desktop(action, peer, ",'text':'a'"));
        QTRY_VERIFY_WITH_TIMEOUT(test.prompts.toolPrompt(), 20'000);
        // The grant takes the card away, and the action begins before the next event.
        connect(&test.prompts, &ToolPrompts::toolPromptChanged, &test.computer, &Computer::revokeComputer,
            Qt::QueuedConnection);
        test.enable();
        QTEST(call.outcome(), "outcome");
        QCOMPARE(peer.ask("text"), "");
    }

    void aRefusalOfTheDesktopRaisesTheSheetOnce()
    {
        const PeerWindow peer;
        peer.app();
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto backToX11 = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
        ComputerTurn test;
        QVERIFY(test.begin());
        test.enable();
        QCOMPARE(problemOf(test.desktop("screenshot", peer)),
            "The system blocked window screenshots. The app handles permission setup. Do not open Settings or retry "
            "automatically.");
        QVERIFY(test.workspace.window()->showComputerPermissions());
        QVERIFY(problemOf(test.desktop("key", peer, ",'text':'a'")).startsWith("The system blocked clicks"));
        QCOMPARE(
            test.computer.permissions()->reason(), "The system blocked window screenshots. This needs an X11 session.");
    }

    void thePermissionsTellWhatNeedsX11()
    {
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto backToX11 = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
        ComputerTurn test;
        ComputerPermissions *permissions = test.computer.permissions();
        permissions->show();
        QTRY_COMPARE(permissions->reason(), "Clicks, keys and pictures of other apps need an X11 session.");
        qunsetenv("WAYLAND_DISPLAY");
        permissions->refresh();
        QTRY_COMPARE(permissions->reason(), "");
    }
};

QTEST_GUILESS_MAIN(ComputerTest)
#include "ComputerTest.moc"
