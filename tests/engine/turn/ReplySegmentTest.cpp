/*
 * Tests how a reply's text is cut where its steps happened, and how the pieces are joined again
 * into one message. ReplySegment::of returns texts and groups of calls in turn, and messageText
 * puts a blank line where calls stood between two texts. Step offsets count bytes of UTF-8, while
 * the text is a QString, so most rows are about that difference and about blank or missing text.
 */
#include "engine/turn/ReplySegment.h"

#include <QTest>

class ReplySegmentTest : public QObject
{
    Q_OBJECT

private:
    // The ids count up from 0, so "[01]" in a row below means that steps 0 and 1 share a segment.
    static QList<Line::Step> stepsAt(const QList<int> &offsets)
    {
        QList<Line::Step> steps;
        for (const int offset : offsets)
            steps.append({.id = QString::number(steps.size()), .offset = offset});
        return steps;
    }

private slots:
    // A segment is written as its text, or as the numbers of its calls in brackets.
    void cutsTheTextAtTheSteps_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QList<int>>("offsets");
        QTest::addColumn<QStringList>("segments");
        QTest::addColumn<QString>("message");
        // Between the steps at 1 and 3 there are only two spaces. Blank text makes no segment, so
        // both calls end up in one.
        QTest::newRow("blank text between") << "a  b" << QList{1, 3} << QStringList{"a", "[01]", "b"} << "a\n\nb";
        QTest::newRow("bytes, not letters") << "é b" << QList{2} << QStringList{"é", "[0]", " b"} << "é\n\n b";
        // The owl takes four bytes in UTF-8 but two units in a QString. An offset of 4 is right
        // behind it, whereas four units would be past the end of the text.
        QTest::newRow("after an emoji") << "🦉 b" << QList{4} << QStringList{"🦉", "[0]", " b"} << "🦉\n\n b";
        QTest::newRow("step first") << "\nab\n" << QList{0} << QStringList{"[0]", "\nab\n"} << "ab";
        QTest::newRow("steps alone") << "" << QList{0, 0} << QStringList{"[01]"} << "";
        // An offset behind the end counts as the end, so the call isn't lost.
        QTest::newRow("beyond the end") << "a" << QList{9} << QStringList{"a", "[0]"} << "a";
        // Without steps the message stays as it is, line break included. With a step, as in "step
        // first", its ends are trimmed.
        QTest::newRow("no steps") << "a\n" << QList<int>{} << QStringList{"a\n"} << "a\n";
        QTest::newRow("nothing") << " " << QList<int>{} << QStringList{} << " ";
    }
    void cutsTheTextAtTheSteps()
    {
        QFETCH(QString, text);
        QFETCH(QList<int>, offsets);
        const Line line{.text = text, .steps = stepsAt(offsets)};
        QStringList segments;
        for (const ReplySegment &segment : ReplySegment::of(line)) {
            QString calls;
            for (const Line::Step &step : segment.calls)
                calls += step.id;
            segments.append(calls.isEmpty() ? segment.message : '[' + calls + ']');
        }
        QTEST(segments, "segments");
        QTEST(messageText(line), "message");
    }

    // A long reply has grown in pieces, which end elsewhere.
    void cutsALongTextAsWell()
    {
        const QString begin(10'000, 'a'), end(10'000, u'é');
        // The first half has 10,000 bytes, the second 20,000, as é takes two. The cut at 20,000
        // thus lies 10,000 bytes into the second half, after 5,000 letters.
        Line line{.text = begin, .steps = stepsAt({10'000, 20'000})};
        line.text += end;
        const QList<ReplySegment> segments = ReplySegment::of(line);
        QCOMPARE(segments.size(), 5);
        QCOMPARE(segments[0].message, begin);
        QCOMPARE(segments[2].message, end.first(5'000));
        QCOMPARE(segments[4].message, end.first(5'000));
    }

    void showsTheActionsOfOldReplies()
    {
        // Such a line has names of actions but no steps. They become calls with those names as
        // titles, in one segment before the text.
        const QList<ReplySegment> segments = ReplySegment::of({.text = "Done", .actions = {"read", "write"}});
        QCOMPARE(segments.size(), 2);
        QCOMPARE(segments[0].calls.size(), 2);
        QCOMPARE(segments[0].calls[1].title, "write");
    }
};

QTEST_GUILESS_MAIN(ReplySegmentTest)
#include "ReplySegmentTest.moc"
