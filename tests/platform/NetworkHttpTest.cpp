#include "platform/NetworkHttp.h"

#include "base/Timing.h"
#include "tests/HttpsServer.h"
#include "tests/resultOf.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

class NetworkHttpTest : public QObject
{
    Q_OBJECT

private slots:
    void carriesWhatItIsGiven()
    {
        HttpServer server(
            "HTTP/1.1 404 Not Found\r\nRetry-After: 7\r\nSet-Cookie: a=b\r\nContent-Length: 4\r\n\r\ngone");
        NetworkHttp http;
        const HttpRequest request{server.address() + "/a/b", "POST", {{"Authorization", "Bearer key"}}, "{}"};
        for (int i = 0; i < 2; ++i) {
            const HttpReply reply = resultOf(http.send(request));
            QCOMPARE(reply.status, 404);
            QCOMPARE(reply.headers["retry-after"], "7");
            QCOMPARE(reply.body, "gone");
        }
        QVERIFY(server.requests[1].startsWith("POST /a/b HTTP/1.1\r\n"));
        QVERIFY(server.requests[1].toLower().contains("\r\nauthorization: bearer key\r\n"));
        QVERIFY(server.requests[1].endsWith("\r\n\r\n{}"));
        QVERIFY(!server.requests[1].toLower().contains("cookie"));
    }

    void showsTheTokenToNobodyElse()
    {
        HttpServer other("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
        HttpServer server("HTTP/1.1 307 Elsewhere\r\nLocation: " + other.address().toUtf8() + "/\r\n\r\n");
        NetworkHttp http;
        const HttpReply reply = resultOf(http.send({server.address(), "GET", {{"Authorization", "Bearer key"}}}));
        QCOMPARE(reply.status, 307);
        QVERIFY(other.requests.isEmpty());
    }

    void refusesWhatIsNoWholeAnswer_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<qint64>("mostBytes");
        QTest::newRow("cut off") << QByteArray("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhal") << 100LL;
        QTest::newRow("too long") << "HTTP/1.1 200 OK\r\n\r\n" + QByteArray(101, 'x') << 100LL;
        QTest::newRow("can't be unpacked")
            << QByteArray("HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\n\r\nno gzip") << 100LL;
        QTest::newRow("no HTTP") << QByteArray("hello\r\n\r\n") << 100LL;
        QTest::newRow("silent") << QByteArray() << 100LL;
    }
    void refusesWhatIsNoWholeAnswer()
    {
        QFETCH(QByteArray, answer);
        QFETCH(qint64, mostBytes);
        HttpServer server(answer);
        NetworkHttp http;
        QVERIFY_THROWS_EXCEPTION(
            Problem, resultOf(http.send({.url = server.address(), .limit = 500ms, .mostBytes = mostBytes})));
    }

    void handsALargeBodyOverInPieces()
    {
        QByteArray body;
        for (int line = 0; line < 1'000'000; ++line)
            body += QByteArray::number(line) + '\n';
        HttpServer server("HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body);
        NetworkHttp http;
        QByteArrayList pieces;
        HttpRequest request{.url = server.address(), .mostBytes = body.size()};
        request.receiver = [&pieces](const QByteArray &piece) {
            pieces += piece;
            return delay(20ms);
        };
        QCOMPARE(resultOf(http.send(request)).body, "");
        QVERIFY(pieces.join() == body);
        QVERIFY(std::ranges::max(pieces, {}, &QByteArray::size).size() < 2'000'000);

        pieces.clear();
        request.mostBytes = 1'000'000;
        QCOMPARE(problemOf(http.send(request)), "The answer of 127.0.0.1 is too long.");
        QVERIFY(pieces.join().size() <= request.mostBytes);
    }

    void trustsAnOwnCertificateOnlyWhereItBelongs()
    {
        HttpsServer server("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
        const QString address = server.address();
        const QList<QSslCertificate> certificates = server.ownCertificate().certificates;
        NetworkHttp knowing({address, certificates}), elsewhere({u"https://127.0.0.1:1"_s, certificates}), ignorant;
        QCOMPARE(resultOf(knowing.send({address + "/route"})).status, 200);
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(elsewhere.send({address})));
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(ignorant.send({address})));
    }

    void endsWithItsTask()
    {
        HttpServer server;
        NetworkHttp http;
        QVERIFY(!resultOf(within(100ms, http.send({server.address()}))));
        QTcpSocket *const socket = server.findChild<QTcpSocket *>();
        QVERIFY(socket);
        QTRY_COMPARE(socket->state(), QAbstractSocket::UnconnectedState);
    }
};

QTEST_GUILESS_MAIN(NetworkHttpTest)
#include "NetworkHttpTest.moc"
