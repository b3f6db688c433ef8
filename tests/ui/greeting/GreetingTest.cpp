#include "tests/TestWindow.h"
#include "ui/controls/Motion.h"
#include "ui/greeting/ChatGreeting.h"
#include "ui/greeting/Mascot.h"

#include <QPainter>
#include <QStyleHints>

class GreetingTest : public QObject
{
    Q_OBJECT

private:
    static QRect eyesAt(double seconds)
    {
        Mascot mascot;
        mascot.setSize({512, 512});
        mascot.setProperty("seconds", seconds);
        QImage picture(512, 512, QImage::Format_RGB32);
        picture.fill(Qt::white);
        QPainter painter(&picture);
        mascot.paint(&painter);
        QRect eyes;
        for (int y = 150; y < 300; ++y)
            for (int x = 150; x < 360; ++x)
                if (picture.pixel(x, y) == qRgb(11, 32, 65))
                    eyes |= QRect(x, y, 1, 1);
        return eyes;
    }

private slots:
    void theTitleFollowsTheHour()
    {
        const QList<std::pair<QTime, QString>> titles{{{4, 59}, "Evening!"}, {{5, 0}, "Morning!"},
            {{11, 59}, "Morning!"}, {{12, 0}, "Afternoon!"}, {{17, 59}, "Afternoon!"}, {{18, 0}, "Evening!"}};
        for (const auto &[time, title] : titles)
            QCOMPARE(ChatGreeting::title({QDate(2026, 12, 1), time}), title);
    }

    void theMascotGlancesToBothSidesAndBlinks()
    {
        const QRect atRest = eyesAt(0);
        QCOMPARE(atRest.width(), 120);
        QCOMPARE(eyesAt(2.16).left(), atRest.left() + 9);
        QCOMPARE(eyesAt(8.16).left(), atRest.left() - 9);
        QCOMPARE(eyesAt(4.94).height(), 8);
        QCOMPARE(eyesAt(12), atRest);
    }

    void theMascotAsksForEveryFrameOnlyWhileItsEyesMove()
    {
        Mascot mascot;
        for (const auto &[seconds, onlyBreathes] :
            {std::pair{1.0, true}, {1.97, false}, {2.5, true}, {3.0, false}, {4.85, false}, {5.5, true}}) {
            mascot.setProperty("seconds", seconds);
            QCOMPARE(mascot.onlyBreathes(), onlyBreathes);
        }
    }

    void theMascotMovesOnlyInAShownWindow()
    {
        TestWindow test;
        const auto mascot = test.show("BrindlarkGreeting {}");
        QTRY_VERIFY(mascot->property("seconds").toDouble() > 0);
        test.window->hide();
        QTest::qWait(100);
        QCOMPARE(mascot->property("seconds").toDouble(), 0);
    }

    void theMascotAndTheCaretsRestWhileNobodyUsesTheWindow()
    {
        TestWindow test;
        const auto mascot = test.show("BrindlarkGreeting {}");
        const auto seconds = [&] { return mascot->property("seconds").toDouble(); };
        const int flashTime = QGuiApplication::styleHints()->cursorFlashTime();
        QVERIFY(QTest::qWaitForWindowActive(test.window));
        QTRY_VERIFY(seconds() > 0);
        mascot->setProperty("seconds", 5);
        auto *motion = test.engine.singletonInstance<Motion *>(qmlTypeId("Brindlark.Ui", 1, 0, "Motion"));
        QMetaObject::invokeMethod(motion->findChild<QTimer *>(), "timeout");
        QTRY_VERIFY(seconds() > 6);
        const double resting = seconds();
        QTest::qWait(100);
        QCOMPARE(seconds(), resting);
        QCOMPARE(QGuiApplication::styleHints()->cursorFlashTime(), 0);

        QTest::mouseMove(test.window, {300, 300});
        QTRY_VERIFY(seconds() != resting);
        QCOMPARE(QGuiApplication::styleHints()->cursorFlashTime(), flashTime);
    }
};

QTEST_MAIN(GreetingTest)
#include "GreetingTest.moc"
