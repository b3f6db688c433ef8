/*
 * Checks what passes between the app, the summary worker and the sponsor page. For the summaries,
 * the test writes a small worker script into its own folder, lets SponsorSummary::generate talk to
 * it and reads back what the worker was sent. The remaining slots call functions of SponsorPage
 * directly: one compares the whole HTML text, the others hand over JSON values as the page's
 * script might report them. Malformed values must give an empty result.
 */
#include "engine/sponsor/SponsorPage.h"
#include "tests/resultOf.h"
#include "tests/TestFolder.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

class SponsorPageTest : public QObject
{
    Q_OBJECT

    TestFolder m_resources;

    /// The worker notes its request in the file "asked".
    void letWorkerAnswer(const QString &line)
    {
        // The worker appends to this file, so an earlier request would otherwise stand in front of
        // the new one. If no request is sent, it stays absent.
        QFile::remove(m_resources.path("asked"));
        m_resources.write("answer", line.toUtf8() + '\n');
        // Input may arrive in several pieces. Each is written down before the check for byte 10,
        // the newline that ends a request, so the file is complete by the time the answer goes
        // out.
        m_resources.write("workers/ad-summary.mjs",
            "import fs from 'node:fs'; const at = (name) => new URL('../' + name, import.meta.url);"
            "process.stdin.on('data', (piece) => {"
            "  fs.appendFileSync(at('asked'), piece);"
            "  if (piece.at(-1) === 10) process.stdout.write(fs.readFileSync(at('answer')));"
            "});");
    }

private slots:
    // Qt Test calls this once before the other slots, so the worker's folder is set before the
    // first summary is generated.
    void initTestCase() { qputenv("BRINDLARK_RESOURCES", m_resources.path().toUtf8()); }

    void acceptsOnlyShortHarmlessSummaries_data()
    {
        QTest::addColumn<QString>("line");
        QTest::addColumn<bool>("isAccepted");
        const QString both = "{\"question\": \"%1\", \"answer\": \"%2\"}";
        // Each of these emoji is one visible character but five UTF-16 units. All 160 make 800
        // units and must still pass, so the limit counts visible characters.
        QTest::newRow("160 characters") << both.arg(QString("👩‍💻").repeated(160), "a") << true;
        QTest::newRow("161") << both.arg("q", QString(161, 'a')) << false;
        QTest::newRow("empty") << both.arg("", "a") << false;
        // The word is recognised in capitals and next to a full stop.
        QTest::newRow("sensitive") << both.arg("q", "About HEALTH.") << false;
        QTest::newRow("half") << "{\"question\": \"q\"}" << false;
        QTest::newRow("no JSON") << "sorry" << false;
    }
    void acceptsOnlyShortHarmlessSummaries()
    {
        QFETCH(QString, line);
        letWorkerAnswer(line);
        QTEST(resultOf(SponsorSummary::generate("t", "m", "r")).has_value(), "isAccepted");
    }

    void tellsTheWorkerOnlyTheBeginning()
    {
        letWorkerAnswer("{}");
        // Without a token nothing may reach the worker, so the file has no content.
        resultOf(SponsorSummary::generate("", "m", "r"));
        QCOMPARE(m_resources.read("asked"), "");
        // The message is cut to 2,000 characters, not UTF-16 units, of which each owl takes two.
        // The line break in the reply must arrive as data, although a newline also ends the
        // request.
        resultOf(SponsorSummary::generate("t", QString("🦉").repeated(5'000), "a\nb"));
        QCOMPARE(QJsonDocument::fromJson(m_resources.read("asked")).object(),
            (QJsonObject{{"token", "t"}, {"message", QString("🦉").repeated(2'000)}, {"reply", "a\nb"}}));
    }

    void letsNothingEndTheScriptEarly()
    {
        // The %2 here and the %5 in the question look like placeholders of QString::arg. They must
        // come out unchanged, whatever is inserted around them.
        m_resources.write("sponsor/ads.css", "a { width: 100%2 }");
        m_resources.write("sponsor/ads.js", "say('</script>')");
        const QString id = "ABCDEF00-0000-4000-8000-000000000001";
        // A closing script tag inside the script would end it for the HTML parser. In the summary
        // the < becomes an escape, in the code a backslash parts it from the slash; JavaScript
        // reads the same strings either way.
        QCOMPARE(SponsorPage::text(true, QUuid(id), {"</script>%5", ""}),
            "<!doctype html><html class=\"light\"><meta name=\"referrer\" content=\"no-referrer\"><style>\n"
            "a { width: 100%2 }\n</style><body><div id=\"slot\"></div><script>window.workingBanner=true;"
            "window.placementID=\"" +
                id +
                "\";window.sponsorSummary={\"question\":\"\\u003c/script>%5\",\"answer\":\"\"};\n"
                "say('<\\/script>')\n</script></body></html>");
    }

    void takesOnlyWellFormedReports()
    {
        const auto deliveryOf = [](const QJsonValue &attempted, const QJsonValue &filled) {
            return SponsorPage::deliveryIn(QJsonObject{{"attempted", attempted}, {"filled", filled}});
        };
        QCOMPARE(deliveryOf(QJsonArray{"pelora", "talvoro"}, true), (SlotDelivery{{"pelora", "talvoro"}, true}));
        QCOMPARE(deliveryOf(QJsonArray(), false), SlotDelivery());
        // The number 1 doesn't pass for true.
        QVERIFY(!deliveryOf(QJsonArray(), 1));
        // In turn: the wrong order, a repeated name, an unknown one, a string in place of a list,
        // and null.
        const QJsonArray wrongLists{QJsonArray{"talvoro", "pelora"}, QJsonArray{"pelora", "pelora"},
            QJsonArray{"pelora", "gravity"}, "pelora", QJsonValue()};
        for (const QJsonValue &attempted : wrongLists)
            QVERIFY(!deliveryOf(attempted, true));

        QCOMPARE(SponsorPage::statusIn("Shown · Pelora"), "Shown · Pelora");
        QVERIFY(!SponsorPage::statusIn("shown · pelora") && !SponsorPage::statusIn("Shown"));
        QCOMPARE(SponsorPage::heightIn(42.5), 42.5);
        // A negative height is raised to zero, whereas a height given as a string is refused.
        QCOMPARE(SponsorPage::heightIn(-5), 0);
        QVERIFY(!SponsorPage::heightIn("44"));
    }

    void forwardsOnePathWithASmallBody()
    {
        const QString path = "/api/talvoro/v1/monetize/append";
        const auto requestOf = [](const QString &path, const QJsonValue &body) {
            return SponsorPage::requestIn(
                QJsonObject{{"path", path}, {"body", body}}, QUrl("https://a.invalid:8"), "t");
        };
        // Each é takes two bytes in UTF-8, so these are 32,766 bytes and the e makes 32,767, which
        // pass. One more é in its place makes 32,768 and is refused, though the number of
        // characters is the same.
        const QString accents = QString("é").repeated(16'383);
        const HttpRequest request = requestOf(path, accents + 'e').value();
        QCOMPARE(request.url, QUrl("https://a.invalid:8" + path));
        QCOMPARE(request.body.size(), 32'767);
        QVERIFY(request.headers.contains(std::pair<QByteArray, QByteArray>("Authorization", "Bearer t")));
        // The path must match exactly, even without a slash more at its end, and the body must be
        // a string.
        QVERIFY(!requestOf(path, accents + "é") && !requestOf(path + '/', "{}") && !requestOf(path, QJsonObject()));
    }
};

QTEST_GUILESS_MAIN(SponsorPageTest)
#include "SponsorPageTest.moc"
