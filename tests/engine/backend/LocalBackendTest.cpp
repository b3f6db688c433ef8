#include "tests/LocalBackend.h"
#include "tests/HttpServer.h"
#include "tests/resultOf.h"

using namespace Qt::StringLiterals;

/// The backend of the local run, over the network and with its own certificate.
class LocalBackendTest : public QObject
{
    Q_OBJECT

    LocalBackend m_local;

private slots:
    void signsUpAndOut()
    {
        const Account guest = resultOf(m_local.backend.requestAccount("signup"));
        QCOMPARE(resultOf(m_local.backend.requestAccount("account", {}, guest.token)).usage->used, 0);
        QCOMPARE(resultOf(m_local.http.send(m_local.backend.request("POST", "logout", guest.token))).status, 200);
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(m_local.backend.requestAccount("account", {}, guest.token)));
    }

    void isTrustedByItsOwnCertificateAlone()
    {
        NetworkHttp stranger;
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(stranger.send({.url = m_local.place.address})));
    }

    void takesNoTokenToAnotherHost()
    {
        HttpServer other("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
        m_local.spoil("redirect " + other.address().toUtf8());
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(m_local.backend.requestAccount("account", {}, m_local.token())));
        QCOMPARE(other.requests, {});
        m_local.spoil({});
    }
};

QTEST_GUILESS_MAIN(LocalBackendTest)
#include "LocalBackendTest.moc"
