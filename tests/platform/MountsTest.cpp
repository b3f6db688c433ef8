#include "platform/Mounts.h"

#include <QTest>

class MountsTest : public QObject
{
    Q_OBJECT

private slots:
    void knowsWhereALookCanHang_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("canHang");
        QTest::newRow("disk") << "/home/ada/site" << false;
        QTest::newRow("network") << "/home/ada/Team files/site" << true;
        QTest::newRow("its own folder") << "/home/ada/Team files" << true;
        QTest::newRow("a name that begins alike") << "/home/ada/Team files 2" << false;
        QTest::newRow("disk on a network") << "/home/ada/Team files/usb/site" << false;
        QTest::newRow("mounted on demand") << "/net/server" << true;
        QTest::newRow("covered by a later mount") << "/srv/site" << false;
    }
    void knowsWhereALookCanHang()
    {
        QFETCH(QString, path);
        QFETCH(bool, canHang);
        const QByteArray mounts = "25 1 8:2 / / rw,relatime shared:1 - ext4 /dev/sda2 rw\n"
                                  "40 25 0:5 / /home/ada/Team\\040files rw shared:2 master:1 - nfs4 server:/team rw\n"
                                  "41 40 8:3 / /home/ada/Team\\040files/usb rw - vfat /dev/sdb1 rw\n"
                                  "42 25 0:6 / /net rw - autofs systemd-1 rw\n"
                                  "43 25 0:7 / /srv rw - fuse.sshfs server: rw\n"
                                  "44 25 8:4 / /srv rw - xfs /dev/sdc1 rw\n";
        QCOMPARE(Mounts::canHang(path, mounts), canHang);
        QCOMPARE(Mounts::thatCanHang(mounts), QStringList({"/home/ada/Team files", "/net"}));
    }
};

QTEST_GUILESS_MAIN(MountsTest)
#include "MountsTest.moc"
