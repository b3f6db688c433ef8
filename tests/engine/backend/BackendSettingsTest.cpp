#include "engine/backend/BackendSettings.h"

#include <QTest>

using Address = QUrl BackendSettings::*;
Q_DECLARE_METATYPE(Address)

class BackendSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void refusesAnUnsafeAddress_data()
    {
        QTest::addColumn<Address>("setting");
        QTest::addColumn<QString>("address");
        QTest::addColumn<bool>("isSound");
        QTest::newRow("plain backend") << &BackendSettings::address << "http://127.0.0.1/secret" << false;
        QTest::newRow("site with port") << &BackendSettings::site << "https://127.0.0.1:4000" << true;
        QTest::newRow("site with path") << &BackendSettings::site << "https://127.0.0.1:4000/secret" << false;
        QTest::newRow("site with password") << &BackendSettings::site << "https://a:secret@site.invalid" << false;
        QTest::newRow("plain site") << &BackendSettings::site << "http://site.invalid" << false;
        QTest::newRow("plain Apple") << &BackendSettings::appleAuthorization << "http://127.0.0.1/auth" << false;
        QTest::newRow("local Google") << &BackendSettings::googleAuthorization << "http://127.0.0.1:4000/auth" << true;
        QTest::newRow("plain Google") << &BackendSettings::googleAuthorization << "http://127.0.0.1.invalid" << false;
    }
    void refusesAnUnsafeAddress()
    {
        QFETCH(Address, setting);
        QFETCH(QString, address);
        QFETCH(bool, isSound);
        BackendSettings settings = BackendSettings::load();
        settings.*setting = QUrl(address);
        QCOMPARE(settings.flaw().isEmpty(), isSound);
        QVERIFY(!settings.flaw().contains("secret"));
    }
};

QTEST_GUILESS_MAIN(BackendSettingsTest)
#include "BackendSettingsTest.moc"
