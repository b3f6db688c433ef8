#include "engine/account/AppleChallenge.h"
#include "engine/backend/BackendSettings.h"

#include <QTest>

class AppleChallengeTest : public QObject
{
    Q_OBJECT

    BackendSettings m_settings = BackendSettings::load();
    const AppleChallenge m_challenge{m_settings, "abc", "STATE"};

private slots:
    void initTestCase() { m_settings.site = QUrl("https://site.invalid:4000"); }

    void asksForATokenWithTheDigestOfTheNonce()
    {
        QCOMPARE(m_challenge.url().toEncoded(),
            "https://appleid.apple.com/auth/authorize?client_id=unset&redirect_uri=https%3A%2F%2Fsite.invalid"
            "&response_type=code%20id_token&response_mode=fragment"
            "&nonce=ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad&state=STATE");
    }

    void knowsApplesPages()
    {
        for (const char *page : {"https://apple.com/", "https://id.APPLE.com/a"})
            QVERIFY2(m_challenge.isApplePage(QUrl(page)), page);
        for (const char *page : {"http://apple.com/", "https://pineapple.com/", "https://apple.com@site.invalid/"})
            QVERIFY2(!m_challenge.isApplePage(QUrl(page)), page);
    }

    void readsOnlyItsOwnRedirect_data()
    {
        QTest::addColumn<QString>("redirect");
        QTest::addColumn<QString>("token");
        QTest::newRow("root") << "https://site.invalid/#state=STATE&code=c&id_token=a.b%2Bc"
                              << "a.b+c";
        QTest::newRow("no path") << "https://site.invalid#id_token=t&state=STATE"
                                 << "t";
        QTest::newRow("in the query") << "https://site.invalid/?state=STATE&id_token=t"
                                      << "";
        QTest::newRow("path") << "https://site.invalid/a#state=STATE&id_token=t"
                              << "";
        QTest::newRow("port") << "https://site.invalid:4000/#state=STATE&id_token=t"
                              << "";
        QTest::newRow("user") << "https://ada@site.invalid/#state=STATE&id_token=t"
                              << "";
        QTest::newRow("plain") << "http://site.invalid/#state=STATE&id_token=t"
                               << "";
        QTest::newRow("other host") << "https://other.invalid/#state=STATE&id_token=t"
                                    << "";
        QTest::newRow("state in small letters") << "https://site.invalid/#state=state&id_token=t"
                                                << "";
        QTest::newRow("right state second") << "https://site.invalid/#state=x&state=STATE&id_token=t"
                                            << "";
        QTest::newRow("empty token") << "https://site.invalid/#state=STATE&id_token="
                                     << "";
    }
    void readsOnlyItsOwnRedirect()
    {
        QFETCH(QString, redirect);
        QFETCH(QString, token);
        if (token.isEmpty())
            QVERIFY_THROWS_EXCEPTION(Problem, m_challenge.credential(QUrl(redirect)));
        else
            QCOMPARE(
                m_challenge.credential(QUrl(redirect)), QJsonObject({{"identity_token", token}, {"nonce", "abc"}}));
    }
};

QTEST_GUILESS_MAIN(AppleChallengeTest)
#include "AppleChallengeTest.moc"
