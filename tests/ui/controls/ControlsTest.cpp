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
};

QTEST_MAIN(ControlsTest)
#include "ControlsTest.moc"
