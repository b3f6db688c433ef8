/*
 * Checks how a JSON request to create, update, pause, resume or delete a scheduled task is carried
 * out or refused. Each row holds the arguments and one expected text, which is either the summary
 * of the changed task or the sentence of the Problem that was thrown. The test runs each request
 * against the same three kinds of task, at a fixed current time and in a fixed time zone.
 */
#include "engine/schedule/TaskRequest.h"

#include "base/IsoTime.h"
#include "base/Problem.h"

#include <QJsonDocument>
#include <QTest>

#include <ctime>

using namespace Qt::StringLiterals;

static Date at(const char *time)
{
    // The result is used without a check, so the text has to be a valid time.
    return *IsoTime::read(time);
}

class TaskRequestTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Expected texts carry Berlin offsets, so the zone may not depend on the computer. tzset
        // makes the C library take up the changed variable.
        qputenv("TZ", "Europe/Berlin");
        tzset();
    }

    void changesOrRefuses_data()
    {
        QTest::addColumn<QString>("arguments");
        QTest::addColumn<QString>("outcome");
        // Arguments use single quotes and have no outer braces, to stay readable here. The test
        // turns them into JSON.
        const QString create = "'action': 'create', 'name': 'N', 'prompt': 'P', ",
                      weekly = create + "'frequency': 'weekly', ";
        const QString noID = "List schedules and use an existing id.";
        const QString noFrequency = "Choose once, hourly, daily, weekdays or weekly.";
        const QString noTime =
            "Specify a future ISO8601 time with seconds and timezone. Now: 2027-03-05T12:00:00+01:00";
        QTest::newRow("in another zone, in summer")
            << weekly + "'nextRun': '2027-07-01T09:00:00Z'" << "N · Weekly · 2027-07-01T11:00:00+02:00 · Active\nP";
        // 6 March 2027 is a Saturday, so a task for weekdays starts on the Monday after it.
        QTest::newRow("weekdays from a Saturday")
            << create + "'frequency': 'weekdays', 'nextRun': '2027-03-06T09:00:00+01:00'"
            << "N · Weekdays · 2027-03-08T09:00:00+01:00 · Active\nP";
        QTest::newRow("fraction") << weekly + "'nextRun': '2027-07-01T09:00:00.5Z'" << noTime;
        QTest::newRow("no seconds") << weekly + "'nextRun': '2027-07-01T09:00Z'" << noTime;
        QTest::newRow("no offset") << weekly + "'nextRun': '2027-07-01T09:00:00'" << noTime;
        QTest::newRow("no such day") << weekly + "'nextRun': '2027-06-31T09:00:00Z'" << noTime;
        // 11:00 UTC is 12:00 in Berlin, exactly the current time. A run has to be later than that.
        QTest::newRow("now") << weekly + "'nextRun': '2027-03-05T11:00:00Z'" << noTime;
        // With both values wrong, the frequency is the one reported.
        QTest::newRow("frequency before time") << create + "'nextRun': 'soon'" << noFrequency;
        // The %2 in the name must come out as it went in, not be filled in as a placeholder of the
        // summary. The overdue run also moves on: 08:00 has passed on 5 March, so it becomes 6
        // March.
        QTest::newRow("only a name") << "'action': 'update', 'id': '$daily', 'name': 'New %2'"
                                     << "New %2 · Daily · 2027-03-06T08:00:00+01:00 · Active\nLook";
        QTest::newRow("capital frequency")
            << "'action': 'update', 'id': '$daily', 'frequency': 'Hourly'" << noFrequency;
        QTest::newRow("emptied prompt") << "'action': 'update', 'id': '$daily', 'prompt': ''"
                                        << "Name and instructions required.";
        // Pausing leaves a time in the past alone, while resuming the same task is refused in the
        // next row.
        QTest::newRow("pause after its time") << "'action': 'pause', 'id': '$once'"
                                              << "Once · Once · 2027-03-01T08:00:00+01:00 · Paused\nLook";
        QTest::newRow("resume after its time") << "'action': 'resume', 'id': '$once'"
                                               << "Choose a future time.";
        // A new time brings a finished task back to Active, although its paused flag is set. The
        // next row shows that an unfinished task stays paused.
        QTest::newRow("a new time after the last run")
            << "'action': 'update', 'id': '$finished', 'nextRun': '2027-03-06T08:00:00+01:00'"
            << "Finished · Once · 2027-03-06T08:00:00+01:00 · Active\nLook";
        QTest::newRow("a new time while the user has paused it")
            << "'action': 'update', 'id': '$once', 'nextRun': '2027-03-06T08:00:00+01:00'"
            << "Once · Once · 2027-03-06T08:00:00+01:00 · Paused\nLook";
        QTest::newRow("unknown id") << "'action': 'delete', 'id': '" + QUuid::createUuid().toString() + "'" << noID;
        QTest::newRow("unknown action") << "'action': 'Create', 'id': '$daily'"
                                        << "Unknown schedule action.";
        // An empty request is refused for its missing id before its missing action.
        QTest::newRow("nothing") << "" << noID;
    }
    void changesOrRefuses()
    {
        QFETCH(QString, arguments);
        QFETCH(QString, outcome);
        const Date past = at("2027-03-01T08:00:00+01:00"), friday = at("2027-03-05T12:00:00+01:00");
        const ScheduledTask daily{.name = "Daily", .prompt = "Look", .nextRun = past};
        const ScheduledTask once{
            .name = "Once", .prompt = "Look", .nextRun = past, .frequency = ScheduleFrequency::once, .paused = true};
        ScheduledTask finished = once;
        // The copy needs an id of its own, or a request could not tell it from the task it was
        // copied from.
        finished.id = QUuid::createUuid();
        finished.name = "Finished";
        finished.status = ScheduledTask::finished;
        arguments.replace("$finished", finished.id.toString(QUuid::WithoutBraces));
        // The id is given in capitals to show that its case does not matter.
        arguments.replace("$daily", daily.id.toString(QUuid::WithoutBraces).toUpper());
        // Quotes are exchanged last, once the ids are in place, and the result is parsed as JSON
        // below.
        arguments.replace("$once", once.id.toString(QUuid::WithoutBraces)).replace('\'', '"');
        const QJsonObject object = QJsonDocument::fromJson('{' + arguments.toUtf8() + '}').object();
        try {
            const ScheduledTask changed = TaskRequest::changed(object, {daily, once, finished}, friday);
            // A success and a refusal are compared with the same column. The texts differ enough
            // that one cannot pass for the other.
            QCOMPARE(TaskRequest::summary(changed, IsoTime::write(changed.nextRun)), outcome);
        } catch (const Problem &problem) {
            QCOMPARE(problem.sentence(), outcome);
        }
    }
};

QTEST_GUILESS_MAIN(TaskRequestTest)
#include "TaskRequestTest.moc"
