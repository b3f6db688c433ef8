#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "platform/NetworkHttp.h"
#include "platform/Settings.h"
#include "tests/HttpServer.h"
#include "tests/LocalServices.h"
#include "tests/resultOf.h"

using namespace Qt::StringLiterals;

/// The backend of the local run, over the network and with its own certificate.
class LocalBackendTest : public QObject
{
    Q_OBJECT

    LocalServices m_services;
    BackendSettings m_told = BackendSettings::load();
    Settings m_settings{m_services.folder().path("settings.ini")};
    NetworkHttp m_http{m_told.ownCertificate()};
    Backend m_backend{m_http, m_settings, m_told.address};

private slots:
    void signsUpAndOut()
    {
        const Account guest = resultOf(m_backend.requestAccount("signup"));
        QCOMPARE(resultOf(m_backend.requestAccount("account", {}, guest.token)).usage->used, 0);
        QCOMPARE(resultOf(m_http.send(m_backend.request("POST", "logout", guest.token))).status, 200);
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(m_backend.requestAccount("account", {}, guest.token)));
    }

    void isTrustedByItsOwnCertificateAlone()
    {
        NetworkHttp stranger;
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(stranger.send({.url = m_told.address})));
    }

    void takesNoTokenToAnotherHost()
    {
        HttpServer other("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
        m_services.spoil("redirect " + other.address().toUtf8());
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(m_backend.requestAccount("account", {}, m_services.token())));
        QCOMPARE(other.requests, {});
        m_services.spoil({});
    }
};

QTEST_GUILESS_MAIN(LocalBackendTest)
#include "LocalBackendTest.moc"
