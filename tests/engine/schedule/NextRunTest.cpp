/*
 * Checks when a repeating task runs next, above all around changes of the clock, and how its time
 * is written for a reader. NextRun::following computes one moment from a frequency, an anchor and
 * a current time. NextRun::moveOn applies such steps to a stored task, whose anchor remembers the
 * chosen time while a run is shifted. Moments are given and compared as ISO texts with offsets, so
 * the two halves of a repeated hour stay distinct.
 */
#include "engine/schedule/NextRun.h"
#include "base/JsonReader.h"
#include "base/JsonWriter.h"
#include "engine/schedule/DateTexts.h"

#include <QTest>
#include <QTimeZone>

using enum ScheduleFrequency;

static const QByteArray berlin = "Europe/Berlin";

static Date at(const QString &time)
{
    return Date::from(QDateTime::fromString(time, Qt::ISODateWithMs));
}

static QString textIn(const QByteArray &zone, std::optional<Date> moment)
{
    // The text ends at whole seconds, so a fraction in the moment does not show in a comparison.
    return moment ? moment->toDateTime().toTimeZone(QTimeZone(zone)).toString(Qt::ISODate) : "never";
}

class NextRunTest : public QObject
{
    Q_OBJECT

private slots:
    void findsTheNextRun_data()
    {
        QTest::addColumn<ScheduleFrequency>("frequency");
        QTest::addColumn<QString>("anchor");
        QTest::addColumn<QString>("after");
        QTest::addColumn<QString>("next");
        const auto row = [](const char *name, ScheduleFrequency frequency, QString anchor, QString after,
                             QString next) { QTest::newRow(name) << frequency << anchor << after << next; };
        const QString friday = "2027-01-08T09:00:00+01:00", quarterPast = "2027-01-08T10:15:30+01:00";
        // A task that runs once has no following run, even when its own time is still ahead.
        row("once", once, friday, "2027-01-01T09:00:00+01:00", "never");
        // Minute and second come from the anchor, so a tenth of a second before the mark the same
        // hour still counts.
        row("this hour", hourly, quarterPast, "2027-01-08T12:15:29.900+01:00", "2027-01-08T12:15:30+01:00");
        row("strictly after", hourly, quarterPast, "2027-01-08T13:15:30+01:00", "2027-01-08T14:15:30+01:00");
        // At the end of summer time 02:15:30 comes twice, and an hourly task runs both times.
        row("repeated hour", hourly, quarterPast, "2027-10-31T02:15:30+02:00", "2027-10-31T02:15:30+01:00");
        // The clock jumps from 02:00 to 03:00, so one real hour after 01:15:30 is 03:15:30.
        row("skipped hour", hourly, quarterPast, "2027-03-28T01:15:30+01:00", "2027-03-28T03:15:30+02:00");
        row("tomorrow", daily, friday, friday, "2027-01-09T09:00:00+01:00");
        // Missed runs are skipped in one step. Nine o'clock is held on the local clock although
        // the offset has changed since January.
        row("missed days", daily, friday, "2027-07-01T08:00:00+02:00", "2027-07-01T09:00:00+02:00");
        row("part of a second", daily, "2027-01-08T09:00:00.700+01:00", "2027-01-08T09:00:00.700+01:00",
            "2027-01-09T09:00:00+01:00");
        row("over the weekend", weekdays, friday, friday, "2027-01-11T09:00:00+01:00");
        row("from the weekend", weekdays, friday, "2027-01-09T08:00:00+01:00", "2027-01-11T09:00:00+01:00");
        row("next week", weekly, friday, friday, "2027-01-15T09:00:00+01:00");
        row("missed weeks", weekly, friday, "2027-06-01T00:00:00+02:00", "2027-06-04T09:00:00+02:00");
    }
    void findsTheNextRun()
    {
        QFETCH(ScheduleFrequency, frequency);
        QFETCH(QString, anchor);
        QFETCH(QString, after);
        QTEST(textIn(berlin, NextRun::following(frequency, at(anchor), at(after), berlin)), "next");
    }

    // The first entry of runs is the start of the task, and the others are the runs expected after
    // it.
    void keepsTheChosenTimeThroughAClockChange_data()
    {
        QTest::addColumn<QByteArray>("zone");
        QTest::addColumn<ScheduleFrequency>("frequency");
        QTest::addColumn<QStringList>("runs");
        // 02:30 does not exist on 28 March, so that run moves to 03:30, and the day after is back
        // at 02:30.
        QTest::newRow("spring") << berlin << daily
                                << QStringList{"2027-03-27T02:30:00+01:00", "2027-03-28T03:30:00+02:00",
                                       "2027-03-29T02:30:00+02:00"};
        // 02:30 comes twice on 31 October. The first, still in summer time, is taken, and there is
        // no second run that day.
        QTest::newRow("autumn") << berlin << daily
                                << QStringList{"2027-10-30T02:30:00+02:00", "2027-10-31T02:30:00+02:00",
                                       "2027-11-01T02:30:00+01:00"};
        QTest::newRow("weekend between") << berlin << weekdays
                                         << QStringList{"2027-03-26T02:30:00+01:00", "2027-03-29T02:30:00+02:00"};
        QTest::newRow("weekly") << berlin << weekly
                                << QStringList{"2027-03-21T02:30:00+01:00", "2027-03-28T03:30:00+02:00",
                                       "2027-04-04T02:30:00+02:00"};
        // This zone moves its clock by half an hour: 02:10 is missing and becomes 02:40. The next
        // run is back at ten past, 30 minutes later.
        QTest::newRow("half an hour") << QByteArray("Australia/Lord_Howe") << hourly
                                      << QStringList{"2027-10-03T01:10:00+10:30", "2027-10-03T02:40:00+11:00",
                                             "2027-10-03T03:10:00+11:00"};
    }
    void keepsTheChosenTimeThroughAClockChange()
    {
        QFETCH(QByteArray, zone);
        QFETCH(ScheduleFrequency, frequency);
        QFETCH(QStringList, runs);
        ScheduledTask task{.nextRun = at(runs.takeFirst()), .frequency = frequency};
        for (const QString &run : runs) {
            // The task is moved on slightly after its due time, and that delay must not creep into
            // the next run. The anchor has to survive the trip through JSON too, or a run shifted
            // to 03:30 would stay there.
            QVERIFY(NextRun::moveOn(task, task.nextRun + 5, zone));
            QCOMPARE(textIn(zone, task.nextRun), run);
            // As a restart does.
            task = fromJson<ScheduledTask>(toJson(task));
        }
        // By the last run the task is back at its chosen time, so nothing is left to remember.
        QVERIFY(!task.anchor);
    }

    void aNewChoiceEndsTheShift()
    {
        ScheduledTask shifted{.nextRun = at("2027-03-27T02:30:00+01:00")};
        // This moves the run from 02:30 to the missing 02:30 of the next day, which leaves an
        // anchor behind.
        QVERIFY(NextRun::moveOn(shifted, shifted.nextRun, berlin));
        // Setting the time and frequency it already has must keep the anchor. A different time or
        // frequency is a new choice and drops it.
        shifted.setTime(shifted.nextRun);
        shifted.setFrequency(daily);
        QVERIFY(shifted.anchor);
        ScheduledTask later = shifted, rarer = shifted;
        later.setTime(shifted.nextRun + 60);
        rarer.setFrequency(weekly);
        QVERIFY(!later.anchor && !rarer.anchor);
    }

    void writesTimesAsTheLocaleDoes()
    {
        const QLocale english("en_US"), german("de_DE");
        const QByteArray pacific = "America/Los_Angeles";
        // One date lies in winter time and one in summer time, to show that the English label says
        // PT for both.
        const Date winter = at("2027-03-07T09:00:00-08:00"), summer = at("2027-07-07T09:00:00-07:00");
        // Versions of ICU differ in the kind of their spaces.
        QCOMPARE(DateTexts::dayAndTime(winter, english, pacific).simplified(), "Mar 7, 9:00 AM");
        QCOMPARE(DateTexts::timeLabel(winter, weekly, english, pacific).simplified(), "Mar 7, 9:00 AM PT");
        QCOMPARE(DateTexts::timeLabel(summer, daily, english, pacific).simplified(), "9:00 AM PT");
        // 09:00 at -08:00 is 17:00 UTC and so 18:00 in Berlin, where German names winter time MEZ.
        QCOMPARE(DateTexts::timeLabel(winter, once, german, berlin), "7. März, 18:00 MEZ");
        QVERIFY(DateTexts::hasTwelveHours(english));
        QVERIFY(!DateTexts::hasTwelveHours(german));
    }
};

QTEST_GUILESS_MAIN(NextRunTest)
#include "NextRunTest.moc"
