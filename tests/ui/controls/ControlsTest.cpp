#include "tests/TestWindow.h"

using namespace Qt::StringLiterals;

class ControlsTest : public QObject
{
    Q_OBJECT

private:
    // The picture of a control that stands alone in the window.
    static QImage pictureOf(TestWindow &test, const QByteArray &control)
    {
        const auto paper = test.show("Rectangle { " + control + " }");
        paper->setSize({200, 40});
        return test.window->grabWindow().copy(0, 0, 200, 40);
    }

    static QRect drawnPart(const QImage &picture)
    {
        QRect drawn;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (picture.pixelColor(x, y) != Qt::white)
                    drawn |= QRect(x, y, 1, 1);
        return drawn;
    }

private slots:
    void anIconHasTheSizeAndTheColourOfItsPlace()
    {
        TestWindow test;
        const QImage picture = pictureOf(test, "Icon { name: 'stop'; size: 32; color: '#0000ff' }");
        const QRect drawn = drawnPart(picture);
        QVERIFY(QRect(0, 0, 32, 32).contains(drawn));
        QVERIFY(drawn.width() > 20);
        QCOMPARE(picture.pixelColor(drawn.center().x(), drawn.top() + 1), QColor(Qt::blue));
    }

    void theWorkingLabelMoves()
    {
        TestWindow test;
        QList<QImage> pictures;
        for (int i = 0; i < 3; ++i) {
            pictures << pictureOf(test, "WorkingText { title: 'Connecting to DeepSeek' }");
            QTest::qWait(300);
        }
        QVERIFY(!drawnPart(pictures[0]).isEmpty());
        QVERIFY(pictures[0] != pictures[1] || pictures[1] != pictures[2]);
    }

    void theMeterWarnsAsTheLimitComesNear_data()
    {
        QTest::addColumn<int>("used");
        QTest::addColumn<int>("limit");
        QTest::addColumn<QColor>("color");
        const QColor red(0xe01b24), yellow(0xf5c211), green(0x2ec27e);
        QTest::newRow("no limit known") << 0 << 0 << red;
        QTest::newRow("15 % left") << 85 << 100 << red;
        QTest::newRow("16 % left") << 84 << 100 << yellow;
        QTest::newRow("40 % left") << 60 << 100 << yellow;
        QTest::newRow("41 % left") << 59 << 100 << green;
        QTest::newRow("more than all used") << 120 << 100 << red;
        QTest::newRow("less than nothing used") << -3 << 100 << green;
    }
    void theMeterWarnsAsTheLimitComesNear()
    {
        QFETCH(int, used);
        QFETCH(int, limit);
        QFETCH(QColor, color);
        TestWindow test;
        const QByteArray meter = "color: Look.remainingColor(%1, %2)";
        const QString control = QString::fromUtf8(meter).arg(used).arg(limit);
        QCOMPARE(pictureOf(test, control.toUtf8()).pixelColor(10, 10), color);
    }
};

QTEST_MAIN(ControlsTest)
#include "ControlsTest.moc"
