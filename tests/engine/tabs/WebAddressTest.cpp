/*
 * Checks how typed text becomes a web address and how an address is shortened for display.
 * WebAddress::url adds a scheme where none is given, http for the local machine and https
 * elsewhere, or returns nothing. The table writes a refusal as an empty string, which is also what
 * an empty QUrl turns into.
 */
#include "engine/tabs/WebAddress.h"

#include <QTest>

class WebAddressTest : public QObject
{
    Q_OBJECT

private slots:
    void completesOrRefuses_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("url");
        QTest::newRow("bare host") << " example.com/a?b=c\n"
                                   << "https://example.com/a?b=c";
        QTest::newRow("local, with a port") << "LOCALHOST:5173"
                                            << "http://localhost:5173";
        QTest::newRow("local, as a number") << "127.0.0.1"
                                            << "http://127.0.0.1";
        QTest::newRow("local, IPv6") << "[::1]:8080/app"
                                     << "http://[::1]:8080/app";
        // The local name has to be the whole host, not just its beginning.
        QTest::newRow("only begins like a local one") << "localhostfoo"
                                                      << "https://localhostfoo";
        QTest::newRow("scheme given") << "https://localhost"
                                      << "https://localhost";
        // Only an @ before the first slash separates a user from the host.
        QTest::newRow("at sign in the path") << "npm.example/@scope"
                                             << "https://npm.example/@scope";
        QTest::newRow("blank") << " \n"
                               << "";
        QTest::newRow("inner space") << "example.com/a b"
                                     << "";
        QTest::newRow("another scheme") << "ftp://example.com"
                                        << "";
        QTest::newRow("script") << "javascript:alert(1)"
                                << "";
        QTest::newRow("no host") << "https://"
                                 << "";
        // What stands before the @ would be a user name that looks like the host, so the text is
        // refused.
        QTest::newRow("user") << "bank.example@evil.example"
                              << "";
        QTest::newRow("password alone") << "https://:secret@example.com"
                                        << "";
    }
    void completesOrRefuses()
    {
        QFETCH(QString, text);
        QFETCH(QString, url);
        QCOMPARE(WebAddress::url(text).value_or(QUrl()).toString(), url);
    }

    void namesALongAddressBriefly()
    {
        // The host has 247 characters, 255 with its scheme. It is shown in full although that
        // exceeds the usual 120, so only the path is cut, and user and password are dropped.
        const QString host = QString("a.").repeated(120) + "example";
        QCOMPARE(WebAddress::brief(QUrl("https://owl:hoot@" + host + "/barn")), "https://" + host + "…");
        QCOMPARE(WebAddress::brief(QUrl("https://owls.example/é?a#b")), "https://owls.example/%C3%A9?a#b");
        // 120 characters and the ellipsis.
        QCOMPARE(WebAddress::brief(QUrl("https://owls.example/" + QString(2'000'000, 'a'))).size(), 121);
    }
};

QTEST_GUILESS_MAIN(WebAddressTest)
#include "WebAddressTest.moc"
