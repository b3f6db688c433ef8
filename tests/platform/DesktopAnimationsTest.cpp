#include "platform/DesktopAnimations.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>

class DesktopAnimationsTest : public QObject
{
    Q_OBJECT

private slots:
    // Whatever knows QDBusVariant already would hide that the class doesn't tell Qt of it.
    void followsTheDesktopsSwitch()
    {
        QProcess bus;
        bus.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        QVERIFY(bus.waitForReadyRead());
        const QByteArray address = bus.readLine().trimmed();
        qputenv("DBUS_SESSION_BUS_ADDRESS", address);
        QDBusConnection portal = QDBusConnection::connectToBus(address, "portal");
        QVERIFY(portal.registerService("org.freedesktop.portal.Desktop"));

        DesktopAnimations animations;
        QSignalSpy changed(&animations, &DesktopAnimations::changed);
        for (const bool areOn : {false, true}) {
            portal.send(QDBusMessage::createSignal(
                            "/org/freedesktop/portal/desktop", "org.freedesktop.portal.Settings", "SettingChanged")
                        << "org.gnome.desktop.interface"
                        << "enable-animations" << QVariant::fromValue(QDBusVariant(areOn)));
            QVERIFY(changed.wait());
            QCOMPARE(animations.areOn(), areOn);
        }
        bus.terminate();
        bus.waitForFinished();
    }
};

QTEST_GUILESS_MAIN(DesktopAnimationsTest)
#include "DesktopAnimationsTest.moc"
