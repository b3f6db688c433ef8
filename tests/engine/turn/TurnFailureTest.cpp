/*
 * Checks what becomes of a chat when a turn fails, and how long to pause after a reply from the
 * service. noteFailure() gets a chat whose last line has a count of model requests, and the test
 * looks at the lines left, the failure text and the request handed back. pauseAfter() is checked
 * by status and header value alone. Both tests take their cases from the _data slot of the same
 * name.
 */
#include "engine/turn/TurnFailure.h"

#include <QTest>

using Pause = std::optional<std::chrono::seconds>;
using namespace std::chrono_literals;

class TurnFailureTest : public QObject
{
    Q_OBJECT

private slots:
    void standsWhereTheUserLooks_data()
    {
        QTest::addColumn<QList<Line>>("lines");
        QTest::addColumn<int>("linesLeft");
        QTest::addColumn<bool>("givenBack");
        const Line request{.user = true, .text = "Hello"};
        // A reply of white space counts as no answer: it is removed, and the request is handed
        // back.
        QTest::newRow("no answer") << QList{request, Line{.text = " \n"}} << 1 << true;
        QTest::newRow("part of an answer") << QList{request, Line{.text = "Hi"}} << 2 << false;
        QTest::newRow("only work") << QList{request, Line{.actions = {"read"}}} << 2 << false;
        QTest::newRow("only files") << QList{request, Line{.savedFiles = {"a"}}} << 2 << false;
        // With no reply to remove, the request stays in the chat and is not handed back, although
        // one line is left here too.
        QTest::newRow("request alone") << QList{request} << 1 << false;
        QTest::newRow("two replies") << QList{Line{.text = "Hi"}, Line{}} << 2 << false;
    }
    void standsWhereTheUserLooks()
    {
        QFETCH(QList<Line>, lines);
        QFETCH(bool, givenBack);
        ThreadInfo chat;
        chat.lines = lines;
        // When the empty reply is removed, its count has to move to the request, which is then the
        // last line. The checks below therefore hold for either outcome.
        chat.lines.last().modelRequests = 3;
        const auto request = noteFailure(chat, "No.");
        // The cast matches the int column: QTEST needs the same type on both sides.
        QTEST(int(chat.lines.size()), "linesLeft");
        QCOMPARE(chat.lines.last().failure, "No.");
        QCOMPARE(chat.lines.last().modelRequests, 3);
        QCOMPARE(request.has_value(), givenBack);
        QVERIFY(!request || request->text == "Hello");
    }

    void pausesAsLongAsTheServiceAsks_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<std::optional<QString>>("retryAfter");
        QTest::addColumn<Pause>("pause");
        // header("") is a header that is present but empty, which differs from the missing header
        // in the row "not asked": 60 seconds against no pause.
        const auto header = [](const char *value) { return std::optional<QString>(value); };
        QTest::newRow("seconds") << 503 << header("120") << Pause(120s);
        QTest::newRow("none") << 503 << header("0") << Pause();
        QTest::newRow("date") << 503 << header("Fri, 31 Dec 2026 23:59:59 GMT") << Pause(60s);
        QTest::newRow("empty") << 503 << header("") << Pause(60s);
        // A million seconds would be more than eleven days, so the pause is capped at one day. The
        // number in the next row does not fit an integer and is treated like the date, as
        // unreadable: one minute.
        QTest::newRow("long") << 503 << header("1000000") << Pause(24h);
        QTest::newRow("beyond all numbers") << 503 << header("99999999999999999999") << Pause(60s);
        QTest::newRow("not asked") << 503 << std::optional<QString>() << Pause();
        QTest::newRow("another status") << 429 << header("120") << Pause();
    }
    void pausesAsLongAsTheServiceAsks()
    {
        QFETCH(int, status);
        QFETCH(std::optional<QString>, retryAfter);
        QTEST(pauseAfter(status, retryAfter), "pause");
    }
};

QTEST_GUILESS_MAIN(TurnFailureTest)
#include "TurnFailureTest.moc"
