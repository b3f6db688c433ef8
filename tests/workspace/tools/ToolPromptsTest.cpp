#include "tests/TestServices.h"
#include "tests/workspace/tools/Pending.h"
#include "workspace/tools/Tools.h"
#include "workspace/Workspace.h"

#include <QSignalSpy>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static const QString declined = u"Problem: Declined, expired or chat changed. Do not retry."_s;
static const QString expired = u"Problem: Nobody answered in time. Do not retry."_s;
static const QString neverShown = u"Problem: Chat changed or prompt expired."_s;

namespace {
struct Desk
{
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    ToolPrompts &prompts = *workspace.tools()->prompts();
    bool isValid = true;

    ToolRequest request(const QString &title)
    {
        return {.prompt = {title, u"Detail"_s}, .valid = [this] { return isValid; }};
    }
    Task<QString> ask(const QString &title) { return prompts.requestTool(request(title)); }
    QString shown() const { return prompts.toolPrompt() ? prompts.toolPrompt()->title() : QString(); }
};
}

class ToolPromptsTest : public QObject
{
    Q_OBJECT

private slots:
    void showsOneCardAfterTheOtherEachWithItsFirstAnswer()
    {
        Desk desk;
        Pending first(desk.ask("1")), second(desk.ask("2")), third(desk.ask("3"));
        QCOMPARE(desk.shown(), "1");
        desk.prompts.toolPrompt()->reply(" ");
        desk.prompts.toolPrompt()->decline();
        QCOMPARE(first.outcome(), " ");
        // One that comes when the slot has just become free still stands behind the others.
        Pending fourth(desk.ask("4"));
        QTRY_COMPARE(desk.shown(), "2");
        desk.prompts.toolPrompt()->decline();
        desk.prompts.toolPrompt()->approve();
        QCOMPARE(second.outcome(), declined);
        QTRY_COMPARE(desk.shown(), "3");
        desk.prompts.toolPrompt()->approve();
        QCOMPARE(third.outcome(), "approved");
        QTRY_COMPARE(desk.shown(), "4");
    }

    void confirmsAReviewWithItsAction()
    {
        Desk desk;
        ToolRequest request = desk.request("Push?");
        request.prompt.options = {"Push", "Cancel"};
        request.prompt.review = {"Push", {"a.cpp"}};
        Pending call(desk.prompts.requestTool(request));
        QCOMPARE(desk.prompts.toolPrompt()->kind(), ToolPrompt::FileReview);
        desk.prompts.toolPrompt()->approve();
        QCOMPARE(call.outcome(), "Push");
    }

    void endsAtTheDeadlineWhetherShownOrNot()
    {
        Desk desk;
        ToolRequest longer = desk.request("Longer"), shorter = desk.request("Shorter");
        longer.until = BootClock::now() + 400ms;
        shorter.until = BootClock::now() + 100ms;
        QSignalSpy changes(&desk.prompts, &ToolPrompts::toolPromptChanged);
        Pending shown(desk.prompts.requestTool(longer)), waiting(desk.prompts.requestTool(shorter));
        QCOMPARE(waiting.outcome(), neverShown);
        QCOMPARE(shown.outcome(), expired);
        QCOMPARE(desk.shown(), "");
        QCOMPARE(changes.size(), 2);
    }

    void refusesAnAnswerThatComesTooLate()
    {
        Desk desk;
        ToolRequest request = desk.request("Late");
        request.until = BootClock::now() + 100ms;
        Pending late(desk.prompts.requestTool(request));
        QTest::qSleep(150); // No timer fires, as when the computer sleeps.
        desk.prompts.toolPrompt()->approve();
        QCOMPARE(late.outcome(), expired);

        Pending stale(desk.ask("Stale")), behind(desk.ask("Behind"));
        desk.isValid = false;
        desk.prompts.toolPrompt()->approve();
        QCOMPARE(stale.outcome(), declined);
        QCOMPARE(behind.outcome(), neverShown);
    }

    void asksNothingWhileNothingChanges()
    {
        Desk desk;
        int looks = 0;
        Pending call(desk.prompts.requestTool({.prompt = {"Quiet", ""}, .valid = [&looks] { return ++looks > 0; }}));
        const int before = looks;
        QTest::qWait(300);
        QCOMPARE(looks, before);
    }

    void takesTheCardAlongWhenTheCallEnds()
    {
        Desk desk;
        std::optional<Pending> first(std::in_place, desk.ask("1"));
        Pending second(desk.ask("2"));
        first.reset();
        QCOMPARE(desk.shown(), "");
        QTRY_COMPARE(desk.shown(), "2");
        desk.prompts.withdraw();
        QCOMPARE(desk.shown(), "");
        QCOMPARE(second.outcome(), declined);
    }

    void letsComputerUseApproveOnlyActionsOnTheScreen()
    {
        Desk desk;
        desk.workspace.project()->setFolder(QUrl::fromLocalFile(QDir::tempPath()));
        ToolRequest click = desk.request("Click");
        click.computerAction = true;
        Pending shown(desk.prompts.requestTool(click)), other(desk.ask("Search")),
            last(desk.prompts.requestTool(click));
        QCOMPARE(desk.shown(), "Click");
        desk.workspace.core().computer.enable();
        QCOMPARE(shown.outcome(), "approved");
        QCOMPARE(last.outcome(), "approved");
        QTRY_COMPARE(desk.shown(), "Search");

        // Away from the chat the grant doesn't count.
        desk.workspace.window()->showAutomations(true);
        Pending away(desk.prompts.requestTool(click));
        QVERIFY(!away.hasEnded());
    }
};

QTEST_GUILESS_MAIN(ToolPromptsTest)
#include "ToolPromptsTest.moc"
