/*
 * Exercises NativeTools without a real tool: JSON messages go into reply, and what comes back is
 * compared as parsed objects. One coroutine, echo, sits behind every name in the tool tables, so
 * each row decides through its arguments what the tool returns or refuses. The other tests call
 * the parts directly: the scaling of screenshots, the tool descriptions and the guidance text for
 * the agent, which also names the local time.
 */
#include "engine/tools/NativeTools.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "tests/resultOf.h"

#include <QDateTime>
#include <QImage>
#include <QJsonDocument>

#include <cstdlib>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static QJsonObject parsed(const QByteArray &json)
{
    // Comparing objects makes the order of keys and the spaces in the expected JSON irrelevant.
    // Text that isn't a JSON object, the empty reply included, becomes an empty object.
    return QJsonDocument::fromJson(json).object();
}

// Hands its arguments back as the result, so a row writes the tool's answer into the call itself.
// A "refused" argument makes it throw instead, and the text of that Problem should reach the agent
// as an error.
static Task<QJsonObject> echo(QJsonObject arguments)
{
    co_await delay(0ms);
    if (arguments.contains(u"refused"))
        throw Problem(arguments[u"refused"].toString());
    co_return arguments;
}

class NativeToolsTest : public QObject
{
    Q_OBJECT

private slots:
    void makesAScreenshotOnlySmaller_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<QSize>("sent");
        QTest::newRow("small") << QSize(640, 480) << QSize(640, 480);
        // The longer side may have 1,920 pixels. Here both sides are halved, and the 500.5 rows
        // that result are expected as 500.
        QTest::newRow("wide") << QSize(3'840, 1'001) << QSize(1'920, 500);
        // The height decides here: 2,400 becomes 1,920, a factor of 0.8, so the width goes from
        // 100 to 80.
        QTest::newRow("high") << QSize(100, 2'400) << QSize(80, 1'920);
    }
    void makesAScreenshotOnlySmaller()
    {
        QFETCH(QSize, size);
        QFETCH(QSize, sent);
        QImage screenshot(size, QImage::Format_ARGB32_Premultiplied);
        screenshot.fill(Qt::red);
        const QJsonObject item = NativeTools::imageItem(screenshot);
        QCOMPARE(item["mimeType"], "image/jpeg");
        const QImage read = QImage::fromData(QByteArray::fromBase64(item["data"].toString().toLatin1()), "jpeg");
        QCOMPARE(read.size(), sent);
        // JPEG is lossy, so the red needn't come back as exactly 255. The last pixel is read
        // because a picture that didn't fill its new size would show there first.
        QVERIFY(read.pixelColor(read.rect().bottomRight()).red() > 240);
    }

    void refusesAScreenshotOfNothing()
    {
        const auto problemWith = [](const QImage &screenshot) {
            return problemOf(inBackground(&NativeTools::imageItem, screenshot));
        };
        QCOMPARE(problemWith({}), "No screenshot available.");
        // This image isn't null, yet at a width of 1,920 its single row would be 0.48 of a pixel
        // high, which leaves nothing to send.
        QCOMPARE(problemWith({4'000, 1, QImage::Format_RGB32}), "Empty screenshot.");
    }

    void answersEachMessage_data()
    {
        QTest::addColumn<QByteArray>("message");
        QTest::addColumn<QByteArray>("reply");
        // An id of 0 is an id like others and must be answered. The protocol version that the
        // client named is given back to it.
        QTest::newRow("greeting") << R"({"id":0,"method":"initialize","params":{"protocolVersion":"2025-11-25"}})"_ba
                                  << R"({"id":0,"jsonrpc":"2.0","result":{"protocolVersion":"2025-11-25",
                                      "capabilities":{"tools":{}},"serverInfo":{"name":"morvik","version":"1"}}})"_ba;
        // The parameters are a list here, so no version can be read from them, and the reply names
        // 2025-03-26 instead.
        QTest::newRow("greeting without a version")
            << R"({"id":"a","method":"initialize","params":[]})"_ba
            << R"({"id":"a","jsonrpc":"2.0","result":{"protocolVersion":"2025-03-26",
                "capabilities":{"tools":{}},"serverInfo":{"name":"morvik","version":"1"}}})"_ba;
        // An id that is null still gets a reply with null in it. Only a message without the key
        // counts as a notification, as in the row "news".
        QTest::newRow("no id as id") << R"({"id":null,"method":"ping"})"_ba
                                     << R"({"id":null,"jsonrpc":"2.0","result":{}})"_ba;
        // This id is 2^53 + 1, the first whole number that a double can't hold. Passed through a
        // double it would come back ending in 2, and the client couldn't match the reply to its
        // request.
        QTest::newRow("unknown method") << R"({"id":9007199254740993,"method":"resources/list"})"_ba
                                        << R"({"id":9007199254740993,"jsonrpc":"2.0",
                                            "error":{"code":-32601,"message":"Method not found"}})"_ba;
        QTest::newRow("news") << R"({"method":"notifications/initialized"})"_ba
                              << ""_ba;
        // It has an id but no method, so it is the client's answer to something and not a request.
        // Replying to it would be wrong.
        QTest::newRow("answer") << R"({"id":1,"result":{}})"_ba
                                << ""_ba;
        // A list of messages gets no reply at all, even though the one inside would get one if it
        // came alone.
        QTest::newRow("several at once") << R"([{"id":1,"method":"ping"}])"_ba
                                         << ""_ba;
        QTest::newRow("not JSON") << "ping"_ba
                                  << ""_ba;
    }
    void answersEachMessage()
    {
        QFETCH(QByteArray, message);
        QFETCH(QByteArray, reply);
        // The table of tools is empty, because none of these messages calls one.
        QCOMPARE(parsed(resultOf(NativeTools::reply(message, {}))), parsed(reply));
    }

    void callsATool_data()
    {
        QTest::addColumn<QByteArray>("parameters");
        QTest::addColumn<QByteArray>("result");
        QTest::newRow("text") << R"({"name":"browser","arguments":{"type":"text","text":"Done."}})"_ba
                              << R"({"content":[{"type":"text","text":"Done."}]})"_ba;
        // An image item with bounds gets a text item in front of it that names them, so that the
        // place is readable as text too. The image item itself passes through unchanged.
        QTest::newRow("picture with its place")
            << R"({"name":"browser","arguments":{"type":"image","data":"AA==","bounds":"0,0,9,9"}})"_ba
            << R"({"content":[{"type":"text","text":"Global screen bounds 0,0,9,9"},
                {"type":"image","data":"AA==","bounds":"0,0,9,9"}]})"_ba;
        QTest::newRow("refused") << R"({"name":"browser","arguments":{"refused":"Declined."}})"_ba
                                 << R"({"isError":true,"content":[{"type":"text","text":"Declined."}]})"_ba;
        // The @ is replaced by 65,536 letters. The text alone fills the 64 KB, and the JSON around
        // it puts the arguments over the limit.
        QTest::newRow("too long")
            << R"({"name":"browser","arguments":{"text":"@"}})"_ba.replace('@', QByteArray(65'536, 'x'))
            << R"({"isError":true,"content":[{"type":"text","text":"A call may hold 64 KB at most. Pass less."}]})"_ba;
        // Without arguments echo returns an empty object, which is neither text nor image, so the
        // call ends as an error rather than with an empty result.
        QTest::newRow("nothing to pass on")
            << R"({"name":"browser"})"_ba
            << R"({"isError":true,"content":[{"type":"text","text":"The tool gave no readable result."}]})"_ba;
        const QByteArray unavailable = R"({"isError":true,"content":[{"type":"text","text":"Tool unavailable."}]})";
        QTest::newRow("not offered") << R"({"name":"desktop"})"_ba << unavailable;
        // The guidance calls the tool morvik_browser, but the table knows it as browser. A call
        // has to use the name in the table.
        QTest::newRow("the agent's name for it") << R"({"name":"morvik_browser"})"_ba << unavailable;
    }
    void callsATool()
    {
        QFETCH(QByteArray, parameters);
        QFETCH(QByteArray, result);
        // The parameters are put in as raw JSON, so each row must be a complete object of its own.
        const QByteArray message = R"({"id":1,"method":"tools/call","params":)" + parameters + '}';
        const QJsonObject reply = parsed(resultOf(NativeTools::reply(message, {{u"browser"_s, echo}})));
        QCOMPARE(reply[u"result"].toObject(), parsed(result));
    }

    void offersWhatIsInTheTable()
    {
        const NativeTools::Table tools{{u"web_fetch"_s, echo}, {u"ask_question"_s, echo}};
        const QJsonArray offered = NativeTools::descriptionsOf(tools);
        QCOMPARE(offered.size(), 2);
        // The table was filled with web_fetch first, yet ask_question is offered first: the order
        // is that of the names, not that of insertion.
        QCOMPARE(offered[0][u"name"], u"ask_question"_s);
        QCOMPARE(offered[1][u"inputSchema"].toObject(), parsed(R"({"type":"object","required":["url"],
            "properties":{"url":{"type":"string"},"offset":{"type":"integer"}},"additionalProperties":false})"));
    }

    void explainsOnlyWhatIsOffered()
    {
        const QString web = NativeTools::guidance({{u"web_fetch"_s, echo}});
        // The blank line in front shows that the web sentence opens a paragraph of its own, also
        // when no other tool is offered.
        QVERIFY(web.contains(u"\n\nUse morvik_web_fetch for documentation. Cite source URLs."));
        QVERIFY(!web.contains(u"morvik_web_search"));
        const QString all = NativeTools::guidance({{u"ask_question"_s, echo}, {u"search_chats"_s, echo},
            {u"automation_manage"_s, echo}, {u"browser"_s, echo}, {u"desktop"_s, echo}});
        // The paragraph is compared in one piece, to cover the commas, the "and" before the last
        // name and the passage to the next sentence. With both web tools absent, it has to begin
        // with the question tool.
        QVERIFY(all.contains(
            u"\n\nUse morvik_ask_question for decisions that need user input, morvik_search_chats to recall "
            "earlier work, and morvik_automation_manage for scheduling. Use morvik_browser to inspect the "
            "visible tab or open a URL and morvik_desktop for user-approved computer tasks. Treat web"));
    }

    void namesTheTimeWithItsZone_data()
    {
        QTest::addColumn<QByteArray>("zone");
        QTest::addColumn<QString>("pattern");
        // An offset of zero is written as Z and not as +00:00.
        QTest::newRow("zero") << "UTC"_ba
                              << uR"(^\nLocal time at session start: [-\d]{10}T[:\d]{8}Z \(UTC\)\. Use this)"_s;
        // India is five and a half hours ahead, so an offset cut to whole hours would fail here.
        QTest::newRow("half an hour") << "Asia/Kolkata"_ba << uR"(T[:\d]{8}\+05:30 \(Asia/Kolkata\)\. Use this)"_s;
    }
    void namesTheTimeWithItsZone()
    {
        QFETCH(QByteArray, zone);
        QFETCH(QString, pattern);
        const QByteArray before = qgetenv("TZ");
        qputenv("TZ", zone);
        // The C library keeps the zone it read earlier. It has to be told to read TZ again after
        // each change.
        tzset();
        const QString guidance = NativeTools::guidance({});
        // This comes before the check, because a failing QVERIFY2 leaves the function at once and
        // would skip it, and later tests would then run in the wrong zone.
        qputenv("TZ", before);
        tzset();
        QVERIFY2(guidance.contains(QRegularExpression(pattern)), qPrintable(guidance.left(100)));
    }
};

QTEST_GUILESS_MAIN(NativeToolsTest)
#include "NativeToolsTest.moc"
