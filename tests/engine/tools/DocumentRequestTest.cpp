/*
 * Checks how a document is fetched over HTTPS and turned into pages of text. One local server
 * serves almost all tests: a slot sets its answer, fetches it and compares the text or the
 * problem. Offsets and lengths count visible characters, so the expected pages can be worked out
 * from the repeated pieces. The test for early hints starts a Node.js server of its own, because
 * it needs HTTP/2.
 */
#include "engine/tools/DocumentRequest.h"

#include "tests/HttpsServer.h"
#include "tests/resultOf.h"

using namespace Qt::StringLiterals;

// Each answer tries to set a cookie, so that a later request would show whether it was kept.
static QByteArray answerOf(const QByteArray &type, const QByteArray &body, const QByteArray &status = "200 OK")
{
    return "HTTP/1.1 " + status + "\r\nContent-Type: " + type +
           "\r\nContent-Length: " + QByteArray::number(body.size()) +
           "\r\nSet-Cookie: a=b\r\nConnection: close\r\n\r\n" + body;
}

class DocumentRequestTest : public QObject
{
    Q_OBJECT

    HttpsServer m_server;
    // Members are initialised in the order of their declaration, so the server has to stand above
    // the client that takes its certificate.
    NetworkHttp m_http{m_server.ownCertificate()};

    Task<QString> fetch(qsizetype offset = 0)
    {
        return DocumentRequest::fetch(&m_http, m_server.address() + "/doc", offset);
    }

private slots:
    // Qt Test calls this before each row as well. The server is shared, so the count of requests
    // starts anew and the connection setting of the last test is undone.
    void init()
    {
        m_server.requests.clear();
        m_server.closes = true;
    }

    void readsText_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("text");
        // The bytes are UTF-8 and must be read so, whatever charset the header names. Each tag
        // leaves a space, which makes 11 characters with the owl as one.
        QTest::newRow("HTML") << answerOf("Text/HTML; charset=latin1", "<p>Käuze &amp; 🦉</p>")
                              << "Untrusted document (11 characters)\n Käuze & 🦉 ";
        QTest::newRow("JSON stays") << answerOf("application/json", "[\"<b>&lt;\"]")
                                    << "Untrusted document (11 characters)\n[\"<b>&lt;\"]";
        // The byte that isn't UTF-8 becomes one replacement character, and the zero doesn't end
        // the text.
        QTest::newRow("no UTF-8") << answerOf("text/plain", "a\xff\0z"_ba)
                                  << u"Untrusted document (4 characters)\na\ufffd\0z"_s;
        QTest::newRow("redirect") << "HTTP/1.1 301 Moved\r\nLocation: ../a%20b?c\r\n\r\n"_ba
                                  << "Redirect (request separately): ../a%20b?c";
    }
    void readsText()
    {
        QFETCH(QByteArray, answer);
        QFETCH(QString, text);
        m_server.answer = answer;
        QCOMPARE(resultOf(fetch()), text);
        // The redirect is only reported, with its target as sent. Following it would make a second
        // request.
        QCOMPARE(m_server.requests.size(), 1);
    }

    void readsALongDocumentToItsEndAndTellsNothingOfTheUser()
    {
        const QString header = u"Untrusted document (50000 characters)\n"_s;
        // Each piece is two characters, so there are 50,000, and a page of 24,000 ends after
        // 12,000 pieces.
        m_server.answer = answerOf("text/plain", u"xe\u0301"_s.repeated(25'000).toUtf8());
        QCOMPARE(resultOf(fetch()), header + u"xe\u0301"_s.repeated(12'000));
        // An odd offset begins at an accented letter and must not split it from its accent. From
        // 47,999 on, 2,001 characters are left: that letter and 1,000 pieces.
        QCOMPARE(resultOf(fetch(47'999)), header + u"e\u0301"_s + u"xe\u0301"_s.repeated(1'000));
        QCOMPARE(resultOf(fetch(50'000)), header);
        // An offset beyond the end, even one that exceeds 32 bits, gives the header alone.
        QCOMPARE(resultOf(fetch(1'000'000'000'000)), header);
        for (const QByteArray &request : std::as_const(m_server.requests))
            QVERIFY(!request.toLower().contains("cookie") && !request.toLower().contains("authorization"));

        // Exactly 3,000,000 bytes are still allowed, and the last character can be reached.
        m_server.answer = answerOf("text/plain", QByteArray(3'000'000, 'x'));
        QCOMPARE(resultOf(fetch(2'999'999)), "Untrusted document (3000000 characters)\nx");
    }

    // The agent would drop the whole page.
    void givesShorterPagesOfLongCharacters()
    {
        // A family is one character made of eight UTF-16 units. The page therefore ends after
        // 4,000 of them, and its header names the offset for the rest.
        const QString family = u"👨‍👩‍👧"_s, header = u"Untrusted document (5000 characters%1)\n"_s;
        m_server.answer = answerOf("text/plain", family.repeated(5'000).toUtf8());
        QCOMPARE(resultOf(fetch()), header.arg(", continue with offset 4000") + family.repeated(4'000));
        QCOMPARE(resultOf(fetch(4'000)), header.arg("") + family.repeated(1'000));
    }

    // Servers send them only with HTTP/2, which ours doesn't speak.
    void readsOnAfterEarlyHints()
    {
        // The delay of 100 ms lets the hints arrive well before the real answer, which must not be
        // taken as absent. The one PEM text holds both certificate and key.
        const QString script = "const [key] = process.argv.slice(1);"
                               "const server = require('http2').createSecureServer({ key, cert: key }, (_, reply) => {"
                               "  reply.writeEarlyHints({ link: '</a.css>; rel=preload' });"
                               "  reply.setHeader('content-type', 'text/plain');"
                               "  setTimeout(() => reply.end('Owls'), 100);"
                               "}).listen(0, '127.0.0.1', () => process.stdout.write(`${server.address().port}`));";
        QProcess node;
        // A failed check returns from the slot at once, so the guard is what ends the process in
        // every case.
        const auto end = qScopeGuard([&node] { node.close(); });
        node.start("node", {"-e", script, "--", m_server.pem()});
        // The port is chosen by the system and printed only once the server listens. The first
        // output therefore tells both where and when to connect.
        QVERIFY(node.waitForReadyRead());
        const QUrl address("https://127.0.0.1:" + node.readAll());
        NetworkHttp http({address, m_server.ownCertificate().certificates});
        QCOMPARE(resultOf(DocumentRequest::fetch(&http, address, 0)), "Untrusted document (4 characters)\nOwls");
    }

    void refusesWithoutWaitingForTheEnd_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("problem");
        const QByteArray text = "HTTP/1.1 200 OK\r\nContent-Type: text/plain\r\n";
        QTest::newRow("without end") << text + "\r\n" + QByteArray(3'000'001, 'x') << "Document exceeds 3 MB.";
        const auto compressed = [&text](int size) {
            // qCompress puts four bytes with the length before the zlib data. HTTP's deflate
            // expects that data alone.
            return QByteArray(text + "Content-Encoding: deflate\r\n\r\n" + qCompress(QByteArray(size, 'x')).sliced(4));
        };
        QTest::newRow("small while compressed") << compressed(4'000'000) << "Document exceeds 3 MB.";
        // Of its first part only the size may be too much.
        QTest::newRow("decompression bomb")
            << compressed(50'000'000) << "Document exceeds 3 MB. The answer of 127.0.0.1 can’t be decompressed.";
        // Only four bytes of the announced body are sent, so the refusal has to come from the
        // headers.
        QTest::newRow("large PDF")
            << "HTTP/1.1 200 OK\r\nContent-Type: application/pdf\r\nContent-Length: 50000000\r\n\r\n%PDF"_ba
            << "Expected text documentation. HTTP 200 application/pdf";
        QTest::newRow("not found") << answerOf("text/html", "Gone", "404 Not Found")
                                   << "Expected text documentation. HTTP 404 text/html";
        QTest::newRow("wants a password") << answerOf("text/html", "No", "401 No\r\nWWW-Authenticate: Basic realm=a")
                                          << "Expected text documentation. HTTP 401 text/html";
        // This answer names neither a target nor a type, hence the space at the end of the
        // message.
        QTest::newRow("leads nowhere") << "HTTP/1.1 304 Not Modified\r\n\r\n"_ba
                                       << "Expected text documentation. HTTP 304 ";
    }
    void refusesWithoutWaitingForTheEnd()
    {
        QFETCH(QByteArray, answer);
        QFETCH(QString, problem);
        m_server.answer = answer;
        // The connection stays open, so a fetch that waits for its end would not return.
        m_server.closes = false;
        const QString said = problemOf(fetch());
        // The table may hold two sentences of which either is enough, so the message is looked up
        // in the table's text. An empty message would be found in any text and is ruled out first.
        QVERIFY2(!said.isEmpty() && problem.contains(said), qPrintable(said));
    }
};

QTEST_GUILESS_MAIN(DocumentRequestTest)
#include "DocumentRequestTest.moc"
