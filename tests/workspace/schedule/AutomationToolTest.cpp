#include "base/IsoTime.h"
#include "tests/resultOf.h"
#include "tests/workspace/tools/ToolTurn.h"
#include "workspace/schedule/Schedule.h"

using namespace Qt::StringLiterals;

namespace {
class ScheduleTurn : public ToolTurn
{
public:
    const QString time = IsoTime::write(Date::now() + 3'600);

    ScheduleTurn() { resultOf(library.load()); }

    const QList<ScheduledTask> &tasks() const { return library.content().scheduled; }
    Task<QString> create()
    {
        return call("automation_manage",
            "{'action': 'create', 'name': 'Owls', 'prompt': 'Count them', 'frequency': 'once', 'nextRun': '" + time +
                "'}");
    }
    Task<QString> act(const QString &action, const QUuid &id = {})
    {
        return call("automation_manage", u"{'action': '%1', 'id': '%2'}"_s.arg(action, id.toString()));
    }
    QString approved(Task<QString> call) const
    {
        Pending pending(std::move(call));
        approve();
        return pending.outcome();
    }
};
}

class AutomationToolTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void makesATaskOnlyWithConsentAndItRunsWithoutTools()
    {
        ScheduleTurn test;
        QVERIFY(test.begin());
        const QString summary = "Owls · Once · " + test.time + " · Active\nCount them";
        Pending denied(test.create());
        const QString card = test.card();
        QVERIFY(card.startsWith("Create automation\n" + test.project.path() + "\nOwls · Once · "));
        QVERIFY(card.endsWith(" · Active\nCount them") && !card.contains(test.time));
        test.prompts.toolPrompt()->decline();
        QVERIFY(denied.outcome().contains("Declined"));
        QVERIFY(test.tasks().isEmpty());

        const QString made = test.approved(test.create());
        QCOMPARE(test.tasks().size(), 1);
        QCOMPARE(made, test.tasks()[0].id.toString(QUuid::WithoutBraces).toUpper() + ' ' + summary);

        test.turn.stop();
        test.workspace.schedule()->scheduler()->runDueAutomation(Date::now() + 3'601);
        QTRY_VERIFY(test.turn.activeRelay());
        QVERIFY(test.turn.activeRelay()->native.isEmpty() && test.turn.activeRelay()->checkPage);
        QTRY_VERIFY_WITH_TIMEOUT(!test.turn.isRunning(), 20'000);
        QCOMPARE(test.library.chat(test.tasks()[0].resultID)->lines.first().text, "Count them");
    }

    void knowsOnlyTheTasksOfItsProjectAndAccount()
    {
        ScheduleTurn test;
        QVERIFY(test.begin());
        QCOMPARE(test.approved(test.act("list")), "No schedules.");
        const QString own = test.approved(test.create());
        ScheduledTask elsewhere = test.tasks()[0], foreign = elsewhere;
        elsewhere.id = QUuid::createUuid();
        elsewhere.folder = QUrl::fromLocalFile("/elsewhere");
        foreign.id = QUuid::createUuid();
        foreign.owner = "another";
        test.library.change().scheduled << elsewhere << foreign;

        Pending list(test.act("list"));
        QCOMPARE(test.card(), "Share this project’s schedules with the model\n" + test.project.path());
        test.approve();
        QCOMPARE(list.outcome(), own);
        for (const QUuid &id : {elsewhere.id, foreign.id})
            QCOMPARE(test.approved(test.act("delete", id)), "Problem: List schedules and use an existing id.");
        QCOMPARE(test.approved(test.act("delete", test.tasks()[0].id)), "Deleted.");
        QCOMPARE(test.tasks(), (QList{elsewhere, foreign}));
    }

    void keepsAnEditThatWasMadeWhileTheCardWasOpen()
    {
        ScheduleTurn test;
        QVERIFY(test.begin());
        test.approved(test.create());
        ScheduledTask edited = test.tasks().value(0);
        Pending pause(test.act("pause", edited.id));
        edited.prompt = "Count them twice";
        QVERIFY(resultOf(test.workspace.schedule()->automations()->saveAutomation(edited)));
        test.approve();
        QCOMPARE(pause.outcome(), "Problem: Schedules changed. Review again.");
        QCOMPARE(test.tasks(), QList{edited});
    }

    void makesEachOfSeveralChanges()
    {
        ScheduleTurn test;
        QVERIFY(test.begin());
        Pending first(test.create()), second(test.create());
        for (Pending *call : {&first, &second}) {
            QTRY_VERIFY(test.prompts.toolPrompt());
            test.approve();
            QVERIFY(call->outcome().endsWith("Count them"));
        }
        QCOMPARE(test.tasks().size(), 2);
    }

    void changesNothingThatItCannotSave()
    {
        ScheduleTurn test;
        QVERIFY(test.begin());
        test.approved(test.create());
        const QList<ScheduledTask> before = test.tasks();
        QVERIFY(test.library.save()); // So that no save is under way in the folder.
        test.spoilLibrary();
        QCOMPARE(test.approved(test.act("delete", before.value(0).id)), "Problem: Could not save schedules.");
        QCOMPARE(test.approved(test.act("pause", before.value(0).id)),
            "Problem: Could not save schedule. Ask the user to check the project’s access.");
        QCOMPARE(test.tasks(), before);
    }
};

QTEST_GUILESS_MAIN(AutomationToolTest)
#include "AutomationToolTest.moc"
