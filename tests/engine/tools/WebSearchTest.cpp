/*
 * Tests the web search from the cleaning of the queries to the sentence that the model gets to
 * read. Peer plays the network: it starts a Node script, takes the public key from the script's
 * first line, gives it to WebSearch, and has the script open the sealed request that arrives in
 * send. Each test sets the peer's answer first, since send calls it with the reply key found in
 * the opened request. The last test goes through LocalBackend instead.
 */
#include "engine/tools/WebSearch.h"

#include "platform/Crypto.h"
#include "tests/LocalBackend.h"
#include "tests/resultOf.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;

// The model gets this one sentence for every kind of failure below except a used-up allowance,
// which has its own.
static const QString failure = u"The search didn't work. Say so briefly, and answer from what you know."_s;

namespace {
/// A backend for one search, which opens it with `@hpke/core`.
class Peer final : public Http
{
public:
    /// Makes the answer from the key that came with the search.
    std::function<HttpReply(const QByteArray &replyKey)> answer;
    // What the search sent, still sealed, and below it the same body as the script opened it. Both
    // are set in send and can be read once search has returned.
    HttpRequest request;
    QByteArray opened;

    QString search(const QStringList &queries)
    {
        m_node.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_node.start("node", {QFINDTESTDATA("openSealed.mjs")});
        // The key must have arrived before WebSearch is made, because readLine further down
        // doesn't wait for it.
        m_node.waitForReadyRead();
        const TestFolder folder;
        Settings settings(folder.path("settings.ini"));
        Backend backend(*this, settings, QUrl("https://backend.invalid"));
        // Blocks until the search is over. Meanwhile WebSearch calls send on this same object,
        // which goes on using the process started above.
        return resultOf(WebSearch(*this, backend, QByteArray::fromBase64(m_node.readLine())).results(queries, "token"));
    }

    Task<HttpReply> send(HttpRequest sent) override
    {
        request = sent;
        m_node.write(sent.body);
        // Closing the channel marks the end of the body for the script. Only then can it know that
        // it has everything, answer and finish.
        m_node.closeWriteChannel();
        m_node.waitForFinished();
        opened = m_node.readAll();
        // The client makes the reply key and sends it inside the sealed request, so only someone
        // who could open the request can seal an answer that the client accepts.
        co_return answer(QByteArray::fromBase64(QJsonDocument::fromJson(opened)["replyKey"].toString().toUtf8()));
    }

private:
    QProcess m_node;
};
}

class WebSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // A skip in initTestCase skips all tests of the class, also those that need no Node.
        if (QFINDTESTDATA("node_modules/@hpke").isEmpty())
            QSKIP("The npm packages of this folder are missing. They come with the build.");
    }

    void removesWhatIsPersonal_data()
    {
        QTest::addColumn<QString>("query");
        QTest::addColumn<QStringList>("cleaned");
        // What is personal is cut out in place, so the spaces on both sides of it remain and stand
        // next to each other. Only the ends are trimmed, as the next row shows.
        QTest::newRow("both, between words")
            << "call +1 (555) 010-9999 or a.b+c@mail.example.org now" << QStringList("call  or  now");
        QTest::newRow("at the ends") << "\tme@a.de owls 030.1234.5678 " << QStringList("owls");
        // A query of which nothing is left is dropped from the list instead of being searched as
        // an empty one.
        QTest::newRow("nothing else") << "me@a.de 0301234567" << QStringList();
        // The accent is a character of its own here, the domain has an umlaut and the number is in
        // Arabic digits. Patterns for ASCII alone would leave parts of them behind.
        QTest::newRow("other scripts") << "jose\u0301@bücher.de ٠١٢٣٤٥٦٧٨٩ owls" << QStringList("owls");
        // A date has digits and dashes like a phone number, and a package has an @, but no name in
        // front of it.
        QTest::newRow("dates and packages stay") << "2027-03-07 @hpke/core" << QStringList("2027-03-07 @hpke/core");
    }
    void removesWhatIsPersonal()
    {
        QFETCH(QString, query);
        QFETCH(QStringList, cleaned);
        QCOMPARE(WebSearch::cleaned({query}), cleaned);
    }

    void sealsShortQueriesToOneSize_data()
    {
        QTest::addColumn<QStringList>("queries");
        QTest::addColumn<bool>("isPadded");
        QTest::newRow("short") << QStringList{"owls", "Käuzchen 🦉", "\"night\""} << true;
        // JSON writes each quote as two bytes, so 3 × 400 quotes take 2,400 bytes and pass 2,048.
        // Measured before escaping, the 1,200 would seem to fit.
        QTest::newRow("longer than the padding") << QStringList(3, QString(400, '"')) << false;
    }
    void sealsShortQueriesToOneSize()
    {
        QFETCH(QStringList, queries);
        QFETCH(bool, isPadded);
        Peer peer;
        peer.answer = [](const QByteArray &key) { return HttpReply{200, {}, Crypto::seal("[]", key)}; };
        QCOMPARE(peer.search(queries), "[]");
        QCOMPARE(QJsonDocument::fromJson(peer.opened)["queries"].toArray(), QJsonArray::fromStringList(queries));
        QCOMPARE(peer.opened.size() == 2'048, isPadded);
        // Sealing adds 81 bytes whatever the queries are. Padded requests therefore all have 2,129
        // bytes, and their size says nothing about the search.
        QCOMPARE(peer.request.body.size(), 65 + peer.opened.size() + 16);
        QCOMPARE(peer.request.url, QUrl("https://backend.invalid/search"));
    }

    void tellsTheModelWhatCame_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("results");
        QTest::addColumn<QString>("text");
        // Only the known fields that the model can use are passed on: the icon and the empty date
        // are gone.
        QTest::newRow("results") << 200 << R"([{"title":"A","url":"u","icon":"i","date":null,"text":"t"}])"_ba
                                 << R"([{"text":"t","title":"A","url":"u"}])";
        // One entry without an address spoils the whole list, the good entry included.
        QTest::newRow("one without address") << 200 << R"([{"title":"A","url":"u"},{"title":"B"}])"_ba << failure;
        QTest::newRow("no list") << 200 << "{}"_ba << failure;
        QTest::newRow("short reply") << 200 << "short"_ba << failure;
        QTest::newRow("another key") << 200 << "foreign"_ba << failure;
        // The body is sealed correctly and holds a valid empty list, so it is the status alone
        // that makes this a failure.
        QTest::newRow("broken backend") << 500 << "[]"_ba << failure;
        QTest::newRow("none left")
            << 429 << "[]"_ba
            << "The user has no web searches left this month. Say so briefly, and answer from what you know.";
    }
    void tellsTheModelWhatCame()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, results);
        QFETCH(QString, text);
        Peer peer;
        peer.answer = [&](const QByteArray &key) {
            // Two of the values are marks rather than contents: "short" sends 27 bytes that were
            // never sealed, and "foreign" a proper list sealed with a key that the client doesn't
            // know.
            if (results == "short")
                return HttpReply{status, {}, QByteArray(27, 'x')};
            if (results == "foreign")
                return HttpReply{status, {}, Crypto::seal("[]", Crypto::randomBytes(32))};
            return HttpReply{status, {}, Crypto::seal(results, key)};
        };
        QCOMPARE(peer.search({"owls"}), text);
    }

    void agreesWithTheLocalBackendOnlyUnderItsKey()
    {
        LocalBackend local;
        WebSearch search(local.http, local.backend, local.place.searchKey);
        QVERIFY(resultOf(search.results({"owls"}, local.token())).contains(u"Practice result for “owls”"));
        // The key has the length and the first byte of an uncompressed curve point, but made-up
        // coordinates. The search must end in the usual sentence and not in an exception.
        WebSearch offTheCurve(local.http, local.backend, '\x04' + QByteArray(64, 'x'));
        QCOMPARE(resultOf(offTheCurve.results({"owls"}, local.token())), failure);
    }
};

QTEST_GUILESS_MAIN(WebSearchTest)
#include "WebSearchTest.moc"
